/*
 * Runs one routine step by step. `MoveNext` loops: `Advance` takes a step, and the `WaitFor`
 * overload for the yielded value tells whether to go on at once or to return until a task, a wait
 * or a child resumes the routine. Endings and errors lead to `Finish`, which acts once, calls the
 * callbacks and then resumes or stops the parent. Stops and wake-ups from outside pass through
 * `Invoke` to the dispatcher's thread.
 */
#include "core/routines/custom_coroutine.h"

namespace Qorvel::Core::CustomCoroutines {

CoroutineTimeoutException::CoroutineTimeoutException(const CustomCoroutine& coroutine)
    : std::runtime_error("Coroutine has timed out: " + coroutine.Name()),
      TimedOutCoroutine(coroutine.weak_from_this()) {}

CustomCoroutine::CustomCoroutine(Routine routine, std::shared_ptr<Runner> runner)
    : _runner(std::move(runner)), _name(routine.Name()), _routine(std::move(routine)) {}

void CustomCoroutine::Stop(std::exception_ptr error) {
  Invoke([self = shared_from_this(), error] { self->Finish(error, Resume::Parent); });
}

void CustomCoroutine::OnFinished(FinishCallback callback) {
  Invoke([self = shared_from_this(), callback = std::move(callback)] {
    if (self->_is_finished) {
      callback(self->_error);
    } else {
      self->_finish_callbacks.push_back(callback);
    }
  });
}

void CustomCoroutine::SetTimeout(Engine::Seconds timeout) {
  _time_limit = timeout;
  _timeout.reset();
  // Before the start only the limit is stored, and `Start` calls this again. A limit of 0 just
  // drops the earlier timer.
  if (timeout <= Engine::Seconds{0} || !_is_started || _is_finished) return;
  _timeout = _runner->dispatcher->StartTimer(timeout, [weak = weak_from_this()] {
    const auto self = weak.lock();
    if (self) self->Stop(std::make_exception_ptr(CoroutineTimeoutException(*self)));
  });
}

void CustomCoroutine::OnTimeout(Engine::Seconds timeout,
                                std::function<void(const CoroutineTimeoutException&)> handler) {
  SetTimeout(timeout);
  TryCatch<CoroutineTimeoutException>(
      [handler = std::move(handler)](const auto& error, const auto&) { handler(error); });
}

bool CustomCoroutine::IsTimeout() const {
  return _time_limit > Engine::Seconds{0} &&
         Engine::Clock::Current().RealTime() - _made_at > _time_limit;
}

void CustomCoroutine::Start() {
  if (std::exchange(_is_started, true)) return;
  Invoke([self = shared_from_this()] {
    self->SetTimeout(self->_time_limit);
    self->MoveNext();
  });
}

void CustomCoroutine::Invoke(Util::Action step) const {
  _runner->dispatcher->Invoke([runner = _runner, step = std::move(step)] {
    // Tested when the step runs, not when it is handed over, because the runner may go in between.
    if (!runner->has_gone) step();
  });
}

void CustomCoroutine::MoveNext() {
  const auto self = shared_from_this();
  try {
    bool can_go_on = true;
    const auto has_ended = [this] { return _is_finished || _runner->has_gone; };
    while (can_go_on && !has_ended()) {
      if (!Advance()) {
        Finish(nullptr, Resume::Parent);
      } else if (!has_ended()) {
        auto value = _routine->TakeCurrent();
        can_go_on = std::visit([this](auto& awaited) { return WaitFor(awaited); }, value);
      }
    }
  } catch (...) {
    Finish(std::current_exception(), Resume::Parent);
  }
  LetGoOfRoutine();
}

bool CustomCoroutine::Advance() {
  // The destructor restores the state even when a hook throws. `outer` matters when a step begins
  // another routine, whose first steps run inside this one.
  struct Step {
    explicit Step(CustomCoroutine& coroutine_)
        : coroutine(coroutine_), outer(std::exchange(coroutine._runner->running, &coroutine)) {
      coroutine._is_advancing = true;
    }
    ~Step() {
      coroutine._is_advancing = false;
      coroutine._runner->running = outer;
    }
    CustomCoroutine& coroutine;
    CustomCoroutine* const outer;
  } const step(*this);
  _run_started.CallUnguarded();
  const bool has_yielded = _routine->MoveNext();
  _run_ended.CallUnguarded();
  return has_yielded;
}

bool CustomCoroutine::WaitFor(Routine& routine) {
  const auto child = std::make_shared<CustomCoroutine>(std::move(routine), _runner);
  child->_parent = shared_from_this();
  _child = child;
  _child_started.CallUnguarded(*child);
  // A child that finishes within `Start` must not resume the parent, which is still in its loop.
  // The flag makes `TellParent` leave that to the true returned here.
  child->_is_starting = true;
  child->Start();
  child->_is_starting = false;
  return child->_is_finished;
}

bool CustomCoroutine::WaitFor(const Engine::Task<>& task) {
  if (task.IsDone()) return true;
  GoOnAfter(task, shared_from_this());
  return false;
}

Engine::Task<> CustomCoroutine::GoOnAfter(Engine::Task<> task,
                                          std::shared_ptr<CustomCoroutine> self) {
  co_await task.Ended();
  self->Invoke([self, task] {
    // `IsDone` means success here: a task that failed or was cancelled stops the routine with an
    // error.
    if (task.IsDone()) return self->MoveNext();
    self->Stop(task.IsCancelled() ? std::make_exception_ptr(std::runtime_error("Task was canceled"))
                                  : task.Error());
  });
}

bool CustomCoroutine::WaitFor(const std::shared_ptr<ICoroutineWait>& wait) {
  if (wait->IsDone()) return true;
  // Both are set before `NotifyWhenDone`, which may call back at once if the wait has just ended.
  // The callback holds the routine weakly, so `waiting` is what keeps it alive.
  _wait = wait;
  _runner->waiting.insert(shared_from_this());
  wait->NotifyWhenDone(*_runner->dispatcher, [weak = weak_from_this()] {
    const auto self = weak.lock();
    if (!self) return;
    self->Invoke([self] {
      self->EndWait();
      self->MoveNext();
    });
  });
  return false;
}

std::shared_ptr<ICoroutineWait> CustomCoroutine::EndWait() {
  _runner->waiting.erase(shared_from_this());
  return std::exchange(_wait, {});
}

bool CustomCoroutine::WaitFor(const std::any& value) {
  return WaitFor(ToWait(value, _runner->adapters));
}

bool CustomCoroutine::WaitFor(const std::exception_ptr& error) {
  Finish(error, Resume::Parent);
  return false;
}

void CustomCoroutine::Finish(std::exception_ptr error, Resume resume) {
  if (_is_finished) return;
  _is_finished = true;
  _error = std::move(error);
  _timeout.reset();
  if (const auto wait = EndWait()) wait->Cancel();
  // Taken before the child finishes: that removes the child from `waiting`, perhaps its last
  // owner, and `_child` would then find nothing.
  _stack = Stack();
  if (const auto child = _child.lock()) child->Finish(nullptr, Resume::Nobody);
  LetGoOfRoutine();

  // Each callback gets the current error. If a time-out handler throws a `std::runtime_error`, the
  // later handlers see that one, unhandled again.
  for (const auto& callback : std::exchange(_finish_callbacks, {})) {
    try {
      callback(_error);
    } catch (...) {
      _error = std::current_exception();
      _is_handled = false;
    }
  }
  if (resume == Resume::Parent) TellParent();
}

void CustomCoroutine::TellParent() {
  // After a handled error the parent goes on as after a normal end.
  const bool has_failed = _error && !_is_handled;
  if (has_failed && _parent) {
    _parent->Stop(_error);
  } else if (has_failed) {
    _runner->ReportUnhandled(_error, _stack);
  } else if (_parent && !_is_starting) {
    _parent->MoveNext();
  }
}

void CustomCoroutine::LetGoOfRoutine() {
  const auto child = _child.lock();
  // A finished routine keeps its frame while it is in a step or its child still has one. The
  // child's release then calls this for the parent, so a stopped chain is freed from the inside
  // out.
  if (!_is_finished || _is_advancing || (child && child->_routine)) return;
  _routine.reset();
  if (_parent) _parent->LetGoOfRoutine();
}

CoroutineStack CustomCoroutine::Stack() const {
  CoroutineStack stack;
  // Each deeper child goes to the front. With one child and one parent, the frames are child,
  // itself, parent, and `OwnFrame` is 1.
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
