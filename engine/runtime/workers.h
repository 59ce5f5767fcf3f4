#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <thread>
#include <type_traits>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"

namespace Engine {

/// Threads for work that would hold up a frame: `co_await Workers::Current().Run(...)`. A routine
/// that starts inside such work comes back to its worker after every wait.
class Workers {
 public:
  /// The workers of the running program (or test). If none have been made, a few are started.
  static Workers& Current();

  /// With a `count` of 0, work is done at once by the thread that asks for it, so that a run in
  /// stepped time is the same every time.
  explicit Workers(int count = UsualCount());
  /// Finishes all work that it was given.
  ~Workers();
  Workers(const Workers&) = delete;
  Workers& operator=(const Workers&) = delete;

  /// Runs `work` on the next free worker; the task ends with what it returns or throws. For any
  /// thread.
  template <std::invocable Function>
  Task<std::invoke_result_t<Function>> Run(Function work);

 private:
  struct Queue;
  class Worker;

  static int UsualCount();
  void Add(std::function<void()> job);

  const bool _has_threads;
  std::optional<MakeCurrent<Workers>> _current;
  const std::shared_ptr<Queue> _queue;
  std::vector<std::jthread> _threads;
};

template <std::invocable Function>
Task<std::invoke_result_t<Function>> Workers::Run(Function work) {
  using Result = std::invoke_result_t<Function>;
  TaskCompletionSource<Result> source;
  Add([source, work = std::move(work)]() mutable {
    try {
      if constexpr (std::is_void_v<Result>) {
        work();
        source.SetResult();
      } else {
        source.SetResult(work());
      }
    } catch (...) {
      source.SetError(std::current_exception());
    }
  });
  return source.Task();
}

}  // namespace Engine
