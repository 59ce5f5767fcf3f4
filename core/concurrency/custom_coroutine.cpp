/*
 * Advances a routine step by step until it ends, fails or has to wait. `MoveNext` hands what the
 * routine awaits to a `WaitFor`, which returns true when the loop can go on at once; otherwise the
 * child or the task calls `MoveNext` again later. `Finish` ends the coroutine, runs the callbacks
 * and can pass success or failure to the parent. Starting, stopping and the ends of tasks go
 * through the runner's dispatcher.
 */
#include "core/concurrency/custom_coroutine.h"

#include "core/concurrency/coroutines.h"

namespace Qorvel::Core::CustomCoroutines {

CustomCoroutine::CustomCoroutine(Routine routine, Coroutines& runner)
    : _runner(runner), _name(routine.Name()), _routine(std::move(routine)) {}

void CustomCoroutine::Stop(std::exception_ptr error) {
  _runner._dispatcher->Invoke(
      [self = shared_from_this(), error] { self->Finish(error, Resume::Parent); });
}

void CustomCoroutine::OnFinished(FinishCallback callback) {
  _runner._dispatcher->Invoke([self = shared_from_this(), callback = std::move(callback)] {
    if (self->_is_finished) {
      callback(self->_error);
    } else {
      self->_finish_callbacks.push_back(callback);
    }
  });
}

void CustomCoroutine::SetTimeout(Engine::Seconds timeout) {
  _timeout.reset();
  if (timeout <= Engine::Seconds::zero() || _is_finished) return;
  // The weak pointer keeps a pending timer from holding the coroutine alive.
  _timeout = _runner._dispatcher->StartTimer(timeout, [weak = weak_from_this()] {
    const auto self = weak.lock();
    if (self) self->Stop(std::make_exception_ptr(CoroutineTimeoutException(self->_name)));
  });
}

void CustomCoroutine::Start() {
  if (std::exchange(_is_started, true)) return;
  _runner._dispatcher->Invoke([self = shared_from_this()] { self->MoveNext(); });
}

void CustomCoroutine::MoveNext() {
  const auto self = shared_from_this();
  _is_advancing = true;
  try {
    bool can_go_on = true;
    while (can_go_on && !_is_finished) {
      if (!Advance()) {
        Stop();
      } else if (!_is_finished) {
        auto value = _routine->TakeCurrent();
        can_go_on = std::visit([this](auto& awaited) { return WaitFor(awaited); }, value);
      }
    }
  } catch (...) {
    Stop(std::current_exception());
  }
  _is_advancing = false;
  if (_is_finished) _routine.reset();
}

bool CustomCoroutine::Advance() {
  // Puts the outer coroutine back even when the step throws.
  struct Running {
    ~Running() { place = outer; }
    CustomCoroutine*& place;
    CustomCoroutine* outer;
  } const running{_runner._running, std::exchange(_runner._running, this)};
  return _routine->MoveNext();
}

bool CustomCoroutine::WaitFor(Routine& routine) {
  const auto child = std::make_shared<CustomCoroutine>(std::move(routine), _runner);
  child->_parent = shared_from_this();
  _child = child;
  // A child that ends within `Start` must not call the parent's `MoveNext`, whose loop is still
  // running; the return value tells that loop to go on.
  child->_is_starting = true;
  child->Start();
  child->_is_starting = false;
  return child->_is_finished;
}

bool CustomCoroutine::WaitFor(const Engine::Task<void>& task) {
  if (task.IsDone()) return true;
  task.Then([self = shared_from_this()](const Engine::Task<void>& ended) {
    self->_runner._dispatcher->Invoke([self, ended] {
      // A task may end after this coroutine was stopped; `MoveNext` then runs no step.
      if (ended.IsDone()) return self->MoveNext();
      self->Stop(ended.IsCancelled()
                     ? std::make_exception_ptr(std::runtime_error("Task was canceled"))
                     : ended.Error());
    });
  });
  return false;
}

bool CustomCoroutine::WaitFor(const std::exception_ptr& error) {
  Stop(error);
  return false;
}

void CustomCoroutine::Finish(std::exception_ptr error, Resume resume) {
  if (_is_finished) return;
  _is_finished = true;
  _error = std::move(error);
  _timeout.reset();
  _stack = Stack();
  // The child ends without an error and without waking this parent, which is ending itself.
  if (const auto child = _child.lock()) child->Finish(nullptr, Resume::Nobody);

  for (const auto& callback : std::exchange(_finish_callbacks, {})) {
    try {
      callback(_error);
    } catch (...) {
      // A throwing callback replaces the error, and the callbacks after it get the new one.
      _error = std::current_exception();
      _is_handled = false;
    }
  }
  // While `MoveNext` is running, the routine must not be destroyed under it; `MoveNext` drops it
  // at its end.
  if (!_is_advancing) _routine.reset();
  if (resume == Resume::Parent) TellParent();
}

void CustomCoroutine::TellParent() {
  const auto parent = std::exchange(_parent, nullptr);
  const bool has_failed = _error && !_is_handled;
  if (has_failed && parent) {
    // The error climbs parent by parent; a coroutine without a parent reports it.
    parent->Stop(_error);
  } else if (has_failed) {
    _runner.ReportUnhandled(_error, _stack);
  } else if (parent && !_is_starting) {
    parent->MoveNext();
  }
}

// With A waiting for B and B for C, the stack of B is C, B, A, and `OwnFrame` is 1.
CoroutineStack CustomCoroutine::Stack() const {
  CoroutineStack stack;
  for (auto child = _child.lock(); child; child = child->_child.lock()) {
    stack.Frames.insert(stack.Frames.begin(), child->_name);
  }
  stack.OwnFrame = stack.Frames.size();
  for (const auto* routine = this; routine; routine = routine->_parent.get()) {
    stack.Frames.push_back(routine->_name);
  }
  return stack;
}

}  // namespace Qorvel::Core::CustomCoroutines
