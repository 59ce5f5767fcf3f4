#pragma once

#include <concepts>
#include <deque>
#include <functional>
#include <optional>
#include <type_traits>
#include <utility>

#include "core/dispatchers/safe_event.h"
#include "engine/runtime/lifetime.h"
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

  /// A function that does its work at once, or that returns a `Task<>`, as a routine does. What it
  /// has captured stays there until it has ended. After a wait, though, a captured component may be
  /// gone: let a member routine do the waiting, which keeps its component in memory.
  template <std::invocable Function>
  void AddTask(Function function) {
    Add([function = std::move(function)]() mutable { return Run(std::move(function)); });
  }

  /// Forgets what waits. The task in flight runs on by itself: it holds up nobody any more.
  void Clear();

  /// Lets the task in flight end, and starts no other.
  void Pause() { _is_paused = true; }
  void Resume() { _is_paused = false; }

  /// How many wait, without the one in flight.
  int Count() const { return static_cast<int>(_queue.size()); }

  /// Whenever a task has failed, before the next one starts. The log has the reason.
  Engine::Handle OnException(std::function<void()> listener) {
    return _failed.Add(std::move(listener));
  }

 private:
  using Start = std::function<Engine::Task<>()>;

  /// The routine keeps the function, and with it whatever that has captured.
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
  Qorvel::Core::Util::SafeEvent<> _failed;

  std::optional<Engine::Handle> _fixed_step;
  Engine::Life _life = Engine::Life::Begin();  // until it is cleared
};

}  // namespace Qtr::Tasks
