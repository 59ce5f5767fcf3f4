/*
 * Keeps the waiting continuations of a task in a lock-free list whose head also tells whether the
 * task has ended. The thread that wins `Claim` writes the outcome, `Publish` swaps the head for
 * the `ended` marker and takes the list, and `RunAll` runs it. From then on `Add` refuses
 * newcomers. Running and destroying both use queues of the current thread in place of deep
 * recursion.
 */
#include "engine/runtime/task_state.h"

#include <stdexcept>
#include <utility>

#include "engine/runtime/console.h"

namespace Engine {

namespace {

/// Replaces the list of waiting continuations when the task has ended.
struct End final : Continuation {
  void Run() noexcept override {}
} ended;

/// How many continuations may run inside each other. Further ones are queued.
constexpr int DeepestNesting = 50;

thread_local int nesting = 0;
thread_local Continuation* first_put_off = nullptr;
thread_local Continuation* last_put_off = nullptr;

/// Tasks that have to be destroyed when the destruction of another one has finished.
thread_local TaskState* next_to_destroy = nullptr;
thread_local bool is_destroying = false;

void ReportForgotten(const std::exception_ptr& error) {
  Console::Report(
      {MessageKind::Exception, "A task failed and nobody looked: " + ExceptionText(error), {}});
}

}  // namespace

TaskState::~TaskState() {
  if (_error && !_error_seen) ReportForgotten(_error);
}

TaskStatus TaskState::Status() const {
  // The acquire pairs with the exchange in `Publish`: whoever sees the marker also sees `_outcome`
  // and `_error`, which need no lock of their own.
  return _waiting.load(std::memory_order_acquire) == &ended ? _outcome : TaskStatus::Running;
}

std::exception_ptr TaskState::Error() const {
  if (Status() != TaskStatus::Failed) return nullptr;
  _error_seen = true;
  return _error;
}

void TaskState::ThrowIfNotDone() const {
  if (auto error = Error()) std::rethrow_exception(error);
  if (Status() == TaskStatus::Cancelled) throw TaskCancelled();
  if (Status() == TaskStatus::Running) throw std::logic_error("The task has not ended.");
}

void TaskState::SetError(std::exception_ptr error) {
  try {
    // Throwing it again is how its type is found out: a `TaskCancelled` that left a routine
    // becomes a cancellation, without a stored error to report.
    std::rethrow_exception(error);
  } catch (const TaskCancelled&) {
    _outcome = TaskStatus::Cancelled;
  } catch (...) {
    _outcome = TaskStatus::Failed;
    _error = std::move(error);
  }
}

Continuation* TaskState::Publish() {
  return _waiting.exchange(&ended, std::memory_order_acq_rel);
}

bool TaskState::Add(Continuation& continuation) {
  Continuation* first = _waiting.load(std::memory_order_acquire);
  do {
    // A failed exchange reloads `first`, so a task that ends in the meantime is noticed here on
    // the next turn.
    if (first == &ended) return false;
    continuation._next = first;
  } while (!_waiting.compare_exchange_weak(first, &continuation, std::memory_order_acq_rel));
  return true;
}

bool TaskState::IsPointless() const {
  const Continuation* const first = _waiting.load(std::memory_order_acquire);
  const Continuation* waiting = first;
  while (waiting && waiting->HasGone()) waiting = waiting->_next;
  // Null at the head means that nobody has waited yet. After the end the head is the marker, which
  // never counts as gone, so the answer is false then too.
  return first && !waiting;
}

void TaskState::RunAll(Continuation* newest_first) {
  Continuation* in_order = nullptr;
  while (newest_first) {
    // `Add` puts newcomers at the front, so c, b, a is turned round to a, b, c.
    in_order = std::exchange(newest_first, std::exchange(newest_first->_next, in_order));
  }
  while (in_order) {
    // Unlinked before it runs, because running may free it.
    Continuation* running = std::exchange(in_order, std::exchange(in_order->_next, nullptr));
    if (nesting == DeepestNesting) {
      (first_put_off ? last_put_off->_next : first_put_off) = running;
      last_put_off = running;
      continue;
    }
    ++nesting;
    running->Run();
    // Only the outermost call on this thread empties the queue. `nesting` is back at 1 by then, so
    // what was put off has the full depth to use again.
    while (nesting == 1 && first_put_off) {
      running = std::exchange(first_put_off, std::exchange(first_put_off->_next, nullptr));
      running->Run();
    }
    --nesting;
  }
}

void TaskState::LetGo() {
  if (_holders.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
  // Destroying a task may destroy another one, and so on. They are destroyed one after another, so
  // that a long chain doesn't overflow the stack.
  _next_to_destroy = std::exchange(next_to_destroy, this);
  // An outer `LetGo` on this thread is in the loop below and will reach the state just queued.
  if (is_destroying) return;
  is_destroying = true;
  while (next_to_destroy) {
    TaskState* state = next_to_destroy;
    // Read first, since `Destroy` frees the state.
    next_to_destroy = state->_next_to_destroy;
    state->Destroy();
  }
  is_destroying = false;
}

}  // namespace Engine
