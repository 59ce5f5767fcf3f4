#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "engine/runtime/task.h"

/// Continuations that run on the thread that ends the task, while `co_await` returns to its own
/// thread first. They receive the ended task. When they return a task, its end is awaited, too. An
/// exception fails the task that is returned here.
namespace Qorvel::Core::Tasks::QTaskExtensions {

using Engine::Task;
using Engine::TaskCompletionSource;

/// Gives `target` the outcome of `source`, unless it has one already. Throws a `std::logic_error`
/// while `source` is still running.
template <class T>
void MarshalResults(const TaskCompletionSource<T>& target, const Task<T>& source) {
  if (source.IsCancelled()) {
    target.SetCancelled();
  } else if (const auto error = source.Error()) {
    target.SetError(error);
  } else if constexpr (std::is_void_v<T>) {
    source.Result();
    target.SetResult();
  } else {
    target.SetResult(source.Result());
  }
}

namespace Detail {

template <class T>
struct Continued {
  using Type = T;
};
template <class T>
struct Continued<Task<T>> {
  using Type = T;
};

/// The result type of the task that runs `Function`.
template <class Function, class T>
using ValueOf = typename Continued<std::invoke_result_t<Function, const Task<T>&>>::Type;

/// Gives `target` the outcome of `function`.
template <class U, class Function, class T>
void Continue(const TaskCompletionSource<U>& target, Function& function, const Task<T>& ended) {
  using Returned = std::invoke_result_t<Function, const Task<T>&>;
  try {
    if constexpr (std::is_same_v<Returned, Task<U>>) {
      // A routine uses the variables of its function until it ends, so the function is kept until
      // then.
      const auto kept = std::make_shared<Function>(std::move(function));
      (*kept)(ended).Then([target, kept](const Task<U>& inner) { MarshalResults(target, inner); });
    } else if constexpr (std::is_void_v<Returned>) {
      function(ended);
      target.SetResult();
    } else {
      target.SetResult(function(ended));
    }
  } catch (...) {
    target.SetError(std::current_exception());
  }
}

}  // namespace Detail

/// Runs after every outcome.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> Callback(const Task<T>& task, Function function) {
  const TaskCompletionSource<Detail::ValueOf<Function, T>> target;
  task.Then([target, function = std::move(function)](const Task<T>& ended) mutable {
    Detail::Continue(target, function, ended);
  });
  return target.Task();
}

/// Runs only when the task is done. A failure or cancellation is passed on.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> CallbackOrForwardErrors(const Task<T>& task, Function function) {
  return Callback(task, [function = std::move(function)](const Task<T>& ended) mutable {
    static_cast<void>(ended.Result());
    return function(ended);
  });
}

/// The same task. When it fails and nobody looks, that isn't reported.
template <class T>
Task<T> LogIfAnyErrors(Task<T> task) {
  task.Then([](const Task<T>& ended) { ended.Error(); });
  return task;
}

/// As `CallbackOrForwardErrors`, but a failure that nobody looks at isn't reported.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> CallbackOrLogErrors(const Task<T>& task, Function function) {
  return LogIfAnyErrors(CallbackOrForwardErrors(task, std::move(function)));
}

/// As `CallbackOrLogErrors`, but runs only when the result of the task is a success. After a failed
/// result, the returned task is done with the default value.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> CallbackOrLogIfUnsuccessful(const Task<T>& task,
                                                               Function function) {
  using U = Detail::ValueOf<Function, T>;
  return CallbackOrLogErrors(task, [function = std::move(function)](const Task<T>& ended) mutable {
    if (ended.Result().IsSuccessful()) return Callback(ended, std::move(function));
    if constexpr (std::is_void_v<U>) {
      return Task<U>::Done();
    } else {
      return Task<U>::Done(U{});
    }
  });
}

/// Is done when the task has ended, whatever its outcome.
template <class T>
Task<> IgnoreExceptions(const Task<T>& task) {
  return Callback(task, [](const Task<T>& ended) { ended.Error(); });
}

/// Has the outcome of the inner task.
template <class T>
Task<T> SynchronousUnwrap(const Task<Task<T>>& task) {
  return CallbackOrForwardErrors(task, [](const Task<Task<T>>& outer) { return outer.Result(); });
}

}  // namespace Qorvel::Core::Tasks::QTaskExtensions
