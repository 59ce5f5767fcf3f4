#pragma once

#include <concepts>
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/runtime/executor.h"
#include "engine/runtime/routine_host.h"
#include "engine/runtime/task_state.h"

#if defined(__GNUC__) && !defined(__clang__) && __GNUC__ < 13
#error "g++ 12 destroys temporaries inside a co_await expression twice: build with clang++-19."
#endif

namespace Engine {

template <class T>
class Task;
template <class T>
class TaskCompletionSource;

namespace Detail {

struct Nothing {};
template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, Nothing, T>;

template <class T>
class TypedState : public TaskState {
 public:
  std::optional<Stored<T>> value;

 protected:
  void Destroy() override { delete this; }
};

/// The state of a task with a `TaskCompletionSource`. It counts the copies of the source.
template <class T>
class SourceState final : public TypedState<T> {
 public:
  std::atomic<int> sources = 1;
};

template <class T>
class Promise;

template <class T>
class Awaiter : public Continuation {
 public:
  explicit Awaiter(Task<T> task) : _task(std::move(task)) {}

  /// Never without a look at who waits: they may have gone, though the task is over.
  bool await_ready() const { return false; }

  template <class AnyPromise>
  bool await_suspend(std::coroutine_handle<AnyPromise> routine) {
    _routine = routine;
    if constexpr (requires { routine.promise().home; }) {
      _home = routine.promise().home;
      _host = routine.promise().Host();
    } else {
      _home = Executor::Current();
    }
    return _task._state->Add(*this);
  }

  bool HasGone() const override { return _host && !_host->IsAlive(); }

  void Run() noexcept override {
    const auto home = _home;  // the routine may end, and this with it, before the call returns
    if (home && home != Executor::Current()) {
      home->Resume(_routine);
    } else {
      _routine.resume();
    }
  }

 protected:
  ~Awaiter() = default;

  void ThrowIfOver() const {
    if (HasGone() || (_home && _home->IsClosed())) throw TaskCancelled();
  }

  Task<T> _task;

 private:
  std::coroutine_handle<> _routine;
  std::shared_ptr<Executor> _home;
  const RoutineHost* _host = nullptr;
};

}  // namespace Detail

/// Something that takes time. It is running at first, and ends once: done, failed or cancelled.
/// Copies stand for the same task.
///
/// A function that returns a `Task` and uses `co_await` starts at once and comes back to the thread
/// it started on after every wait. A failure that nobody looks at is logged.
template <class T = void>
class Task {
 public:
  using promise_type = Detail::Promise<T>;
  using Source = TaskCompletionSource<T>;

  static Task Done()
    requires std::is_void_v<T>
  {
    return Make([](auto& state) { state.value.emplace(); });
  }
  template <class U = T>
  static Task Done(U value)
    requires(!std::is_void_v<T>)
  {
    return Make([&](auto& state) { state.value.emplace(std::move(value)); });
  }
  static Task Failed(std::exception_ptr error) {
    return Make([&](auto& state) { state.SetError(std::move(error)); });
  }
  template <std::derived_from<std::exception> Error>
  static Task Failed(Error error) {
    return Failed(std::make_exception_ptr(std::move(error)));
  }
  static Task Cancelled() { return Failed(TaskCancelled()); }

  TaskStatus Status() const { return _state->Status(); }
  bool IsCompleted() const { return Status() != TaskStatus::Running; }
  bool IsDone() const { return Status() == TaskStatus::Done; }
  bool IsFailed() const { return Status() == TaskStatus::Failed; }
  bool IsCancelled() const { return Status() == TaskStatus::Cancelled; }

  std::exception_ptr Error() const { return _state->Error(); }

  /// The result of a task that is done. After a failure it throws that exception, after a
  /// cancellation `TaskCancelled`, and before the end a `std::logic_error`.
  decltype(auto) Result() const {
    _state->ThrowIfNotDone();
    if constexpr (!std::is_void_v<T>) return static_cast<const T&>(*_state->value);
  }

  /// Calls `function` with the ended task: at once when it has already ended, otherwise on the
  /// thread that ends it.
  template <std::invocable<const Task&> Function>
  void Then(Function function) const {
    struct Call final : Continuation {
      Call(Task task_, Function function_)
          : task(std::move(task_)), function(std::move(function_)) {}
      void Run() noexcept override {
        const std::unique_ptr<Call> self(this);
        try {
          function(std::as_const(task));
        } catch (...) {
          Engine::Task<>::Failed(std::current_exception());  // nobody looks, so it is logged
        }
      }
      Task task;
      Function function;
    };
    auto call = std::make_unique<Call>(*this, std::move(function));
    if (_state->Add(*call)) {
      call.release();
    } else {
      call.release()->Run();
    }
  }

  /// `co_await task` returns the result, and throws when the task failed or was cancelled. When the
  /// task is a temporary, its result is moved if nobody else can read it.
  auto operator co_await() const& {
    struct Copying final : Detail::Awaiter<T> {
      using Detail::Awaiter<T>::Awaiter;
      T await_resume() {
        this->ThrowIfOver();
        return this->_task.Result();
      }
    };
    return Copying(*this);
  }
  auto operator co_await() && {
    struct Taking final : Detail::Awaiter<T> {
      using Detail::Awaiter<T>::Awaiter;
      T await_resume() {
        this->ThrowIfOver();
        return std::move(this->_task).Take();
      }
    };
    return Taking(std::move(*this));
  }

  /// `co_await task.Ended()` waits for the end, whatever it is.
  auto Ended() const {
    struct Waiting final : Detail::Awaiter<T> {
      using Detail::Awaiter<T>::Awaiter;
      void await_resume() { this->ThrowIfOver(); }
    };
    return Waiting(*this);
  }

  Task(const Task& other) : _state(other._state) { _state->Hold(); }
  Task(Task&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
  Task& operator=(Task other) noexcept {
    std::swap(_state, other._state);
    return *this;
  }
  ~Task() {
    if (_state) _state->LetGo();
  }

 private:
  friend class Detail::Awaiter<T>;
  friend class Detail::Promise<T>;
  template <class>
  friend class TaskCompletionSource;

  explicit Task(Detail::TypedState<T>* held) : _state(held) {}

  template <class SetOutcome>
  static Task Make(SetOutcome set_outcome) {
    auto* state = new Detail::TypedState<T>;
    Task task(state);
    state->Claim();
    set_outcome(*state);
    state->Publish();
    return task;
  }

  T Take() && {
    _state->ThrowIfNotDone();
    if constexpr (std::is_void_v<T>) {
      return;
    } else if constexpr (std::is_copy_constructible_v<T>) {
      return _state->IsHeldOnce() ? std::move(*_state->value) : *_state->value;
    } else {
      return std::move(*_state->value);
    }
  }

  Detail::TypedState<T>* _state;
};

/// Makes a task, and ends it when the program says so, on any thread. Copies stand for the same
/// task. When the last copy is destroyed and the task hasn't ended, it is cancelled, so that nobody
/// waits for ever.
template <class T = void>
class TaskCompletionSource {
 public:
  TaskCompletionSource() : _state(new Detail::SourceState<T>) {}

  Engine::Task<T> Task() const {
    _state->Hold();
    return Engine::Task<T>(_state);
  }

  // Each returns false, and changes nothing, when the task has its outcome already.
  bool SetResult() const
    requires std::is_void_v<T>
  {
    return End([](auto& state) { state.value.emplace(); });
  }
  template <class U = T>
  bool SetResult(U value) const
    requires(!std::is_void_v<T>)
  {
    return End([&](auto& state) { state.value.emplace(std::move(value)); });
  }
  bool SetError(std::exception_ptr error) const {
    return End([&](auto& state) { state.SetError(std::move(error)); });
  }
  template <std::derived_from<std::exception> Error>
  bool SetError(Error error) const {
    return SetError(std::make_exception_ptr(std::move(error)));
  }
  bool SetCancelled() const { return SetError(TaskCancelled()); }

  /// Whether some have waited for the task, and all of them have gone.
  bool IsPointless() const { return _state->IsPointless(); }

  TaskCompletionSource(const TaskCompletionSource& other) : _state(other._state) {
    _state->Hold();
    _state->sources.fetch_add(1, std::memory_order_relaxed);
  }
  TaskCompletionSource(TaskCompletionSource&& other) noexcept
      : _state(std::exchange(other._state, nullptr)) {}
  TaskCompletionSource& operator=(TaskCompletionSource other) noexcept {
    std::swap(_state, other._state);
    return *this;
  }
  ~TaskCompletionSource() {
    if (!_state) return;
    if (_state->sources.fetch_sub(1, std::memory_order_acq_rel) == 1) SetCancelled();
    _state->LetGo();
  }

 private:
  template <class SetOutcome>
  bool End(SetOutcome set_outcome) const {
    if (!_state->Claim()) return false;
    set_outcome(*_state);
    TaskState::RunAll(_state->Publish());
    return true;
  }

  Detail::SourceState<T>* _state;
};

namespace Detail {

/// Keeps the first failure of several tasks. The others are logged as forgotten.
class FirstFailure {
 public:
  template <class T>
  void Watch(const Task<T>& task) const {
    task.Then([first = _first](const Task<T>& ended) {
      if (ended.IsFailed() && !first.Task().IsCompleted()) first.SetError(ended.Error());
    });
  }
  /// Throws the first failure, if there is any. All tasks have ended, and `task` is one of them: it
  /// is asked itself, too, as the thread that has ended it may not have reported its failure yet.
  template <class T>
  void ThrowIfAny(const Task<T>& task) const {
    if (const auto error = _first.Task().Error()) std::rethrow_exception(error);
    if (const auto error = task.Error()) std::rethrow_exception(error);
  }

 private:
  const TaskCompletionSource<> _first;
};

}  // namespace Detail

/// Ends when all tasks have ended, with their results. If any failed, it fails as the one did that
/// was first to end. If none failed but one was cancelled, it is cancelled.
template <class... T>
Task<> WhenAll(Task<T>... tasks) {
  const Detail::FirstFailure failure;
  (failure.Watch(tasks), ...);
  (co_await tasks.Ended(), ...);
  (failure.ThrowIfAny(tasks), ...);
  (static_cast<void>(tasks.Result()), ...);
}
template <class T>
Task<std::conditional_t<std::is_void_v<T>, void, std::vector<Detail::Stored<T>>>> WhenAll(
    std::vector<Task<T>> tasks) {
  const Detail::FirstFailure failure;
  for (const auto& task : tasks) failure.Watch(task);
  for (const auto& task : tasks) co_await task.Ended();
  for (const auto& task : tasks) failure.ThrowIfAny(task);
  if constexpr (std::is_void_v<T>) {
    for (const auto& task : tasks) task.Result();
  } else {
    std::vector<T> results;
    for (const auto& task : tasks) results.push_back(task.Result());
    co_return results;
  }
}

namespace Detail {

template <class T>
class PromiseBase : public TypedState<T> {
 public:
  template <class U>
  void return_value(U&& value) {
    this->value.emplace(std::forward<U>(value));
  }
};
template <>
class PromiseBase<void> : public TypedState<void> {
 public:
  void return_void() { value.emplace(); }
};

/// A routine keeps its own state alive until it has ended, and its host while it runs.
template <class T>
class Promise final : public PromiseBase<T> {
 public:
  std::shared_ptr<Executor> home = Executor::Current();

  Promise() = default;
  template <std::derived_from<RoutineHost> Host, class... Args>
  explicit Promise(const Host& host, const Args&...) : _host(&host) {
    _host->HoldForRoutine();
  }

  const RoutineHost* Host() const { return _host; }

  Task<T> get_return_object() {
    this->Hold();
    this->Claim();
    return Task<T>(this);
  }
  std::suspend_never initial_suspend() noexcept { return {}; }
  void unhandled_exception() { this->SetError(std::current_exception()); }

  auto final_suspend() noexcept {
    struct Ending {
      bool await_ready() noexcept { return false; }
      void await_suspend(std::coroutine_handle<Promise> routine) noexcept {
        Promise& promise = routine.promise();
        if (promise._host) promise._host->LetGoOfRoutine();
        Continuation* waiting = promise.Publish();
        promise.LetGo();  // frees the routine when nobody else holds its task
        TaskState::RunAll(waiting);
      }
      void await_resume() noexcept {}
    };
    return Ending{};
  }

 private:
  void Destroy() override { std::coroutine_handle<Promise>::from_promise(*this).destroy(); }

  const RoutineHost* _host = nullptr;
};

}  // namespace Detail

}  // namespace Engine
