#include "core/tasks/task_lock.h"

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
    Head()([self = shared_from_this(), is_second] {
      if (is_second->exchange(true) && self->DropHead()) self->RunHead();
    });
    has_next = is_second->exchange(true) && DropHead();
  }
}

/// Stays in its place until it has ended: a section that is a routine uses what it has captured.
const TaskLock::Run& TaskLock::Queue::Head() {
  const std::scoped_lock lock(_mutex);
  return _runs.front();
}

/// True when another one waits.
bool TaskLock::Queue::DropHead() {
  Run ended;  // goes outside the lock: what it holds may call us
  const std::scoped_lock lock(_mutex);
  ended = std::move(_runs.front());
  _runs.pop_front();
  return !_runs.empty();
}

}  // namespace Qorvel::Core::Tasks
