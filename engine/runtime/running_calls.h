#pragma once

#include <atomic>

namespace Engine {

/// Lets one thread retire a function that other threads may be calling at the moment.
///
/// The caller keeps this object alive until the `Scope` is destroyed.
///
///     void Ring() { if (const RunningCalls::Scope call{_calls}) _function(); }
class RunningCalls {
 public:
  /// Surrounds one call. False when the function has been retired and must not run.
  class [[nodiscard]] Scope {
   public:
    explicit Scope(RunningCalls& calls);
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
    explicit operator bool() const { return !_calls._has_ended; }

   private:
    friend class RunningCalls;
    RunningCalls& _calls;
    const Scope* _outer;
  };

  /// Retires the function, and waits until no other thread is inside a call, so that the objects
  /// that it uses can be destroyed. When it is called from inside a call, it returns at once, while
  /// other calls may still be running.
  void End();

 private:
  bool IsInsideCall() const;

  std::atomic<int> _running = 0;
  std::atomic<bool> _has_ended = false;
};

}  // namespace Engine
