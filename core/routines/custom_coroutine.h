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

namespace Qorvel::Core::CustomCoroutines {

/// A routine took longer than it was given.
class CoroutineTimeoutException : public std::runtime_error {
 public:
  explicit CoroutineTimeoutException(const std::string& name)
      : std::runtime_error("Coroutine has timed out: " + name) {}
};

/// A routine on its way, started by `Coroutines`. It waits for the routines that it yields; an
/// error that no handler catches ends it and every ancestor. Everything of it runs on its
/// dispatcher's thread.
class CustomCoroutine : public std::enable_shared_from_this<CustomCoroutine> {
 public:
  /// Given the error, or none.
  using FinishCallback = std::function<void(std::exception_ptr)>;

  CustomCoroutine(Routine routine, std::shared_ptr<Runner> runner);

  bool Executed() const { return _is_finished; }
  std::exception_ptr ExceptionThrown() const { return _error; }
  const std::string& Name() const { return _name; }

  /// Ends it and its descendants before they are through.
  void Stop(std::exception_ptr error = nullptr);

  /// At once when it has finished already. What a callback throws takes the place of the error.
  void OnFinished(FinishCallback callback);
  void Finally(Util::Action callback) {
    OnFinished([callback = std::move(callback)](const std::exception_ptr&) { callback(); });
  }
  /// Handles errors of this type: they don't reach the parent.
  template <class TException>
  void TryCatch(std::function<void(const TException&, const CoroutineStack&)> handler);

  /// From now; nothing means as long as it takes.
  void SetTimeout(Engine::Seconds timeout);

 private:
  friend class Coroutines;

  enum class Resume { Parent, Nobody };

  void Start();
  /// Runs `step` on the dispatcher's thread, unless the runner has gone.
  void Invoke(Util::Action step) const;
  void MoveNext();
  /// False when the routine has ended.
  bool Advance();
  // Each is true when the routine can take its next step at once.
  bool WaitFor(Routine& child);
  bool WaitFor(const Engine::Task<>& task);
  bool WaitFor(const std::exception_ptr& error);
  void Finish(std::exception_ptr error, Resume resume);
  /// Lets the parent go on, or end with the same error.
  void TellParent();
  /// Children use what their parents hold: the innermost goes first, and none while it runs.
  void LetGoOfRoutine();
  CoroutineStack Stack() const;

  const std::shared_ptr<Runner> _runner;
  const std::string _name;
  std::optional<Routine> _routine;
  /// What a routine waits for keeps it alive, and with it every ancestor.
  std::shared_ptr<CustomCoroutine> _parent;
  std::weak_ptr<CustomCoroutine> _child;
  std::unique_ptr<Util::ITimer> _timeout;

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
