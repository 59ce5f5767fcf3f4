#include "core/concurrency/task_lock.h"

namespace Qorvel::Core::Tasks {

void TaskLock::Queue::Add(Run run) {
  {
    const std::scoped_lock lock(_mutex);
    _runs.push_back(std::move(run));
    if (_runs.size() > 1) return;
  }
  RunHead();
}

void TaskLock::Queue::RunHead() {
  bool has_next = true;
  while (has_next) {
    // Start and end may come in either order, on two threads; the second of them goes on.
    const auto is_second = std::make_shared<std::atomic<bool>>(false);
    const Run run = [this] {
      const std::scoped_lock lock(_mutex);
      return std::move(_runs.front());
    }();
    run([self = shared_from_this(), is_second] {
      if (is_second->exchange(true) && self->DropHead()) self->RunHead();
    });
    has_next = is_second->exchange(true) && DropHead();
  }
}

/// True when another one waits.
bool TaskLock::Queue::DropHead() {
  const std::scoped_lock lock(_mutex);
  _runs.pop_front();
  return !_runs.empty();
}

}  // namespace Qorvel::Core::Tasks
