/*
 * Starts queued tasks from the frame loop's fixed step, at most one per step. The first `Add`
 * subscribes to that step, and `Clear` unsubscribes until a task is added again.
 */
#include "framework/screens/continuous_task_runner.h"

#include "engine/runtime/console.h"
#include "engine/runtime/frame_loop.h"

namespace Qtr::Tasks {

using Engine::FrameLoop;
using Engine::FramePhase;

void ContinuousTaskRunner::Add(Start task) {
  _queue.push_back(std::move(task));
  if (!_fixed_step) {
    _fixed_step = FrameLoop::Current().On(FramePhase::FixedStep, [this] { GoOn(); });
  }
}

void ContinuousTaskRunner::Clear() {
  // Tells a `GoOn` that is still running further up the stack that its queue is gone; the new life
  // is for tasks added from now on.
  _life.End();
  _life = Engine::Life::Begin();
  _fixed_step.reset();
  _queue.clear();
  _in_flight.reset();
}

/// Any function that it calls may clear or destroy the queue.
void ContinuousTaskRunner::GoOn() {
  // A copy on the stack, which can still be asked after the runner itself is destroyed.
  const Engine::Life life = _life;
  if (_in_flight) {
    if (!_in_flight->IsCompleted()) return;
    // Empties `_in_flight` before the listeners are called, so a failure is reported once.
    if (const auto error = std::exchange(_in_flight, {})->Error()) {
      Engine::Console::Error("Exception: " + Engine::ExceptionText(error));
      _failed.Call();
      if (life.IsOver()) return;
    }
  }
  if (_is_paused || _queue.empty()) return;

  // Moved out of the queue first, since the task may clear the queue while it runs.
  const Start next = std::move(_queue.front());
  _queue.pop_front();
  auto started = next();
  // After a clear, the started task isn't stored, so it doesn't hold up the tasks that were added
  // since.
  if (!life.IsOver()) _in_flight = std::move(started);
}

}  // namespace Qtr::Tasks
