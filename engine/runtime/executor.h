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

  /// True at the end of the program: routines then have to end, as what they use may be gone.
  virtual bool IsClosed() const { return false; }

  /// The executor of the calling thread, or null. A routine that starts on a thread without one
  /// continues on the thread that ends the awaited task.
  static std::shared_ptr<Executor>& Current() {
    thread_local std::shared_ptr<Executor> current;
    return current;
  }
};

}  // namespace Engine
