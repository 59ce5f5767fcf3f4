#pragma once

#include <any>
#include <concepts>
#include <coroutine>
#include <exception>
#include <memory>
#include <source_location>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>

#include "core/routines/coroutine_wait.h"
#include "core/tasks/q_task_extensions.h"

namespace Qorvel::Core::CustomCoroutines {

/// A function that runs in steps. Each step yields what to wait for before the next one: a task,
/// another routine, an `ICoroutineWait`, something that an `ICoroutineAdapter` of its runner knows,
/// or an error that ends the routine. For new code, `Engine::Task` does the same and returns a
/// result.
///
///     Routine Countdown(int seconds) {
///       for (; seconds > 0; --seconds) co_yield Engine::Delay(1s);
///       co_yield Launch();
///     }
class Routine {
 public:
  using Value = std::variant<Engine::Task<>, Routine, std::shared_ptr<ICoroutineWait>, std::any,
                             std::exception_ptr>;

  class promise_type {
   public:
    Routine get_return_object(std::source_location place = std::source_location::current()) {
      _name = place.function_name();
      return Routine(Handle::from_promise(*this));
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { throw; }

    std::suspend_always yield_value(Routine child) { return Yield(std::move(child)); }
    std::suspend_always yield_value(std::exception_ptr error) { return Yield(std::move(error)); }
    template <std::derived_from<ICoroutineWait> T>
    std::suspend_always yield_value(std::shared_ptr<T> wait) {
      return Yield(std::shared_ptr<ICoroutineWait>(std::move(wait)));
    }
    std::suspend_always yield_value(std::any value) { return Yield(std::move(value)); }
    template <class T>
    std::suspend_always yield_value(const Engine::Task<T>& task) {
      if constexpr (std::is_void_v<T>) {
        return Yield(task);
      } else {
        return Yield(Tasks::QTaskExtensions::CallbackOrForwardErrors(task, [](const auto&) {}));
      }
    }

   private:
    friend class Routine;

    std::suspend_always Yield(Value value) {
      _current = std::make_unique<Value>(std::move(value));
      return {};
    }

    std::string _name;
    std::unique_ptr<Value> _current;
  };

  Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(_handle, other._handle);
    return *this;
  }
  ~Routine() {
    if (_handle) _handle.destroy();
  }

  /// Runs the next step. False when the routine has ended; throws what the step threw.
  bool MoveNext() {
    if (_handle.done()) return false;
    _handle.resume();
    return !_handle.done();
  }
  /// What the last step yielded.
  Value TakeCurrent() { return std::move(*_handle.promise()._current); }

  /// The function that this routine runs.
  const std::string& Name() const { return _handle.promise()._name; }

 private:
  using Handle = std::coroutine_handle<promise_type>;

  explicit Routine(Handle handle) : _handle(handle) {}

  Handle _handle;
};

}  // namespace Qorvel::Core::CustomCoroutines
