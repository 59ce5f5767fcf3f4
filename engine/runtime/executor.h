#pragma once

#include <coroutine>
#include <memory>

namespace Engine {

/// A thread that routines come back to after a wait: the main thread through its frame loop, each
/// worker through its queue.
class Executor {
 public:
  virtual ~Executor() = default;

  /// Goes on with `routine` on this executor's thread. From any thread.
  virtual void Resume(std::coroutine_handle<> routine) = 0;

  /// The calling thread's; none on a thread that nobody gave one. A routine that starts there goes
  /// on wherever the awaited task ends.
  static std::shared_ptr<Executor>& Current() {
    thread_local std::shared_ptr<Executor> current;
    return current;
  }
};

}  // namespace Engine
