#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "engine/runtime/task.h"

/// Continuations that run at once on the thread that ends the task, where `co_await` would first go
/// back to its own. They are given the ended task, and may return nothing, a value, or a task whose
/// end is awaited in turn; what they throw fails the returned task.
namespace Qorvel::Core::Tasks::QTaskExtensions {

using Engine::Task;
using Engine::TaskCompletionSource;

/// Ends `target` as `source` has ended, unless it has its outcome already.
template <class T>
void MarshalResults(const TaskCompletionSource<T>& target, const Task<T>& source) {
  if (source.IsCancelled()) {
    target.SetCancelled();
  } else if (const auto error = source.Error()) {
    target.SetError(error);
  } else if constexpr (std::is_void_v<T>) {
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

/// What the task carries that stands for `Function`'s end.
template <class Function, class T>
using ValueOf = typename Continued<std::invoke_result_t<Function, const Task<T>&>>::Type;

/// Ends `target` as `function` does.
template <class U, class Function, class T>
void Continue(const TaskCompletionSource<U>& target, Function& function, const Task<T>& ended) {
  using Returned = std::invoke_result_t<Function, const Task<T>&>;
  try {
    if constexpr (std::is_same_v<Returned, Task<U>>) {
      // A routine uses what it has captured until it ends.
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

/// Goes on after every outcome.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> Callback(const Task<T>& task, Function function) {
  const TaskCompletionSource<Detail::ValueOf<Function, T>> target;
  task.Then([target, function = std::move(function)](const Task<T>& ended) mutable {
    Detail::Continue(target, function, ended);
  });
  return target.Task();
}

/// Goes on when the task is done; a failure or cancellation is passed on instead.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> CallbackOrForwardErrors(const Task<T>& task, Function function) {
  return Callback(task, [function = std::move(function)](const Task<T>& ended) mutable {
    static_cast<void>(ended.Result());
    return function(ended);
  });
}

/// Goes on when the task is done and its result reports success. After a reported failure the
/// returned task is done, with the default value.
template <class T, class Function>
Task<Detail::ValueOf<Function, T>> CallbackOrLogIfUnsuccessful(const Task<T>& task,
                                                               Function function) {
  using U = Detail::ValueOf<Function, T>;
  return Callback(task, [function = std::move(function)](const Task<T>& ended) mutable {
    if (ended.Result().IsSuccessful()) return Callback(ended, std::move(function));
    if constexpr (std::is_void_v<U>) {
      return Task<U>::Done();
    } else {
      return Task<U>::Done(U{});
    }
  });
}

/// Stands for the inner task, once there is one.
template <class T>
Task<T> SynchronousUnwrap(const Task<Task<T>>& task) {
  return CallbackOrForwardErrors(task, [](const Task<Task<T>>& outer) { return outer.Result(); });
}

}  // namespace Qorvel::Core::Tasks::QTaskExtensions
