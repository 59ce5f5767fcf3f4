#pragma once

#include <concepts>
#include <deque>
#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/ref.h"

namespace Qtr::Tasks {

/// A screen's queue of work. Its tasks run one at a time, in the order they were added; the next
/// one starts with the first fixed step after the last has ended, even if that has failed.
///
///     _queue.AddTask([this] { _score->Hide(); });
///     _queue.AddTask([this] { return ShowDailyBonus(); });
class ContinuousTaskRunner {
 public:
  ContinuousTaskRunner() = default;
  ~ContinuousTaskRunner() { _life.End(); }
  ContinuousTaskRunner(const ContinuousTaskRunner&) = delete;
  ContinuousTaskRunner& operator=(const ContinuousTaskRunner&) = delete;

  /// Adds a function that does its work at once, or a routine that returns a `Task<>`. The
  /// variables that it captures live until it has ended. A captured component may be destroyed
  /// during a wait, though: use a member routine for that, which ends with its component.
  template <std::invocable Function>
  void AddTask(Function function) {
    Add([function = std::move(function)]() mutable { return Run(std::move(function)); });
  }

  /// Removes all waiting tasks. A running task continues, but the queue doesn't wait for it any
  /// more.
  void Clear();

  /// Starts no further tasks. A running task continues.
  void Pause() { _is_paused = true; }
  void Resume() { _is_paused = false; }

  /// The number of waiting tasks, without the running one.
  int Count() const { return static_cast<int>(_queue.size()); }
  /// Whether a task that is added now begins at once.
  bool IsFree() const { return !_is_paused && _queue.empty() && !_in_flight; }

  /// Called when a task has failed, before the next one starts. The log has the reason.
  Engine::Handle OnException(std::function<void()> listener) {
    return _failed.Add(std::move(listener));
  }

 private:
  using Start = std::function<Engine::Task<>()>;

  /// A routine of its own, which keeps the function and its captured variables alive.
  template <class Function>
  static Engine::Task<> Run(Function function) {
    if constexpr (std::is_void_v<std::invoke_result_t<Function>>) {
      function();
      co_return;
    } else {
      co_await function();
    }
  }

  void Add(Start task);
  void GoOn();

  std::deque<Start> _queue;
  std::optional<Engine::Task<>> _in_flight;
  bool _is_paused = false;
  Engine::SharedListeners<> _failed;

  std::optional<Engine::Handle> _fixed_step;
  Engine::Life _life = Engine::Life::Begin();  // ends when the queue is cleared
};

}  // namespace Qtr::Tasks
