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
    // A section may end on another thread before `Start` has returned. Whichever comes second goes
    // on.
    const auto is_second = std::make_shared<std::atomic<bool>>(false);
    Head()([self = shared_from_this(), is_second] {
      if (is_second->exchange(true) && self->DropHead()) self->RunHead();
    });
    has_next = is_second->exchange(true) && DropHead();
  }
}

/// The first section. It stays in the queue until it has ended, because a routine uses the
/// variables that it has captured.
const TaskLock::Run& TaskLock::Queue::Head() {
  const std::scoped_lock lock(_mutex);
  return _runs.front();
}

/// Removes the first section. Returns whether another one is waiting.
bool TaskLock::Queue::DropHead() {
  Run ended;  // destroyed after the lock: its destructors may call us
  const std::scoped_lock lock(_mutex);
  ended = std::move(_runs.front());
  _runs.pop_front();
  return !_runs.empty();
}

}  // namespace Qorvel::Core::Tasks
