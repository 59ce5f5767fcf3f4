#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "core/routines/coroutine_stack.h"
#include "core/routines/routine.h"
#include "core/routines/runner.h"
#include "engine/runtime/listeners.h"

namespace Qorvel::Core::CustomCoroutines {

class CustomCoroutine;

/// Thrown into a routine that has exceeded its time-out.
class CoroutineTimeoutException : public std::runtime_error {
 public:
  explicit CoroutineTimeoutException(const CustomCoroutine& coroutine);

  const std::weak_ptr<const CustomCoroutine> TimedOutCoroutine;
};

/// A running routine, started by `Coroutines`. It waits for the routines that it yields, its
/// children. An error that no handler catches ends the routine and all its ancestors. Everything
/// happens on the dispatcher's thread.
class CustomCoroutine : public std::enable_shared_from_this<CustomCoroutine> {
 public:
  /// Called with the error; null when there was none.
  using FinishCallback = std::function<void(std::exception_ptr)>;

  CustomCoroutine(Routine routine, std::shared_ptr<Runner> runner);
  /// The routine is destroyed before its parent, because it may use variables of the parent.
  ~CustomCoroutine() { _routine.reset(); }
  CustomCoroutine(const CustomCoroutine&) = delete;
  CustomCoroutine& operator=(const CustomCoroutine&) = delete;

  bool Executed() const { return _is_finished; }
  std::exception_ptr ExceptionThrown() const { return _error; }
  const std::string& Name() const { return _name; }

  /// Stops it and its descendants before they have finished.
  void Stop(std::exception_ptr error = nullptr);

  /// Called at once when the routine has already finished. An exception from a callback replaces
  /// the routine's error.
  void OnFinished(FinishCallback callback);
  void Finally(Util::Action callback) {
    OnFinished([callback = std::move(callback)](const std::exception_ptr&) { callback(); });
  }
  /// Handles errors of this type: they don't reach the parent.
  template <class TException>
  void TryCatch(std::function<void(const TException&, const CoroutineStack&)> handler);

  // For whoever measures routines: called before and after each step, and with each child before
  // that starts. An exception ends the routine.
  void OnRunStart(Util::Action hook) { AddHook(&CustomCoroutine::_run_started, std::move(hook)); }
  void OnRunEnd(Util::Action hook) { AddHook(&CustomCoroutine::_run_ended, std::move(hook)); }
  void OnChildStarted(std::function<void(CustomCoroutine& child)> hook) {
    AddHook(&CustomCoroutine::_child_started, std::move(hook));
  }

  /// Counts from now, or from the start when that is still to come; 0 for no limit.
  void SetTimeout(Engine::Seconds timeout);
  /// The same, with a handler for when the time is up.
  void OnTimeout(Engine::Seconds timeout,
                 std::function<void(const CoroutineTimeoutException&)> handler);
  /// Whether the routine is older than its time-out, counted from when it was made.
  bool IsTimeout() const;

 private:
  friend class Coroutines;

  enum class Resume { Parent, Nobody };

  template <class... Args, class Hook>
  void AddHook(Engine::Listeners<Args...> CustomCoroutine::* hooks, Hook hook) {
    Invoke([self = shared_from_this(), hooks, hook = std::move(hook)] {
      ((*self).*hooks).Add(hook).Release();
    });
  }
  void Start();
  /// Runs `step` on the dispatcher's thread, unless the runner has gone.
  void Invoke(Util::Action step) const;
  void MoveNext();
  /// False when the routine has ended.
  bool Advance();
  // Each returns true when the routine can run its next step at once.
  bool WaitFor(Routine& child);
  bool WaitFor(const Engine::Task<>& task);
  bool WaitFor(const std::shared_ptr<ICoroutineWait>& wait);
  bool WaitFor(const std::any& value);
  /// Other threads may end the task, but what the routine holds must never be destroyed there.
  static Engine::Task<> GoOnAfter(Engine::Task<> task, std::shared_ptr<CustomCoroutine> self);
  /// Ends the wait, and returns what the routine has waited for.
  std::shared_ptr<ICoroutineWait> EndWait();
  bool WaitFor(const std::exception_ptr& error);
  void Finish(std::exception_ptr error, Resume resume);
  /// Continues the parent, or ends it with the same error.
  void TellParent();
  /// Children use variables of their parents, so the innermost routine is destroyed first, and none
  /// while it runs.
  void LetGoOfRoutine();
  CoroutineStack Stack() const;

  const std::shared_ptr<Runner> _runner;
  const std::string _name;
  std::optional<Routine> _routine;
  /// Whatever keeps the routine alive keeps its ancestors, too.
  std::shared_ptr<CustomCoroutine> _parent;
  std::weak_ptr<CustomCoroutine> _child;
  std::shared_ptr<ICoroutineWait> _wait;
  const Engine::Seconds _made_at = Engine::Clock::Current().RealTime();
  Engine::Seconds _time_limit{0};
  std::unique_ptr<Util::ITimer> _timeout;

  Engine::Listeners<> _run_started;
  Engine::Listeners<> _run_ended;
  Engine::Listeners<CustomCoroutine&> _child_started;
  std::vector<FinishCallback> _finish_callbacks;
  CoroutineStack _stack;
  std::exception_ptr _error;
  bool _is_started = false;
  bool _is_advancing = false;
  bool _is_starting = false;  // its parent goes on by itself
  bool _is_finished = false;
  bool _is_handled = false;
};

template <class TException>
void CustomCoroutine::TryCatch(
    std::function<void(const TException&, const CoroutineStack&)> handler) {
  OnFinished([this, handler = std::move(handler)](const std::exception_ptr& error) {
    if (!error || _is_handled) return;
    try {
      std::rethrow_exception(error);
    } catch (const TException& exception) {
      handler(exception, _stack);
      _is_handled = true;
    } catch (...) {
      // of another type: the next handler's, or the parent's
    }
  });
}

}  // namespace Qorvel::Core::CustomCoroutines
