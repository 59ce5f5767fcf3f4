#pragma once

#include <atomic>

namespace Engine {

/// Lets one thread end a function that others may be calling just now.
///
/// Whoever calls keeps it alive until the `Scope` has gone.
///
///     void Ring() { if (const RunningCalls::Scope call{_calls}) _function(); }
class RunningCalls {
 public:
  /// One call; false when the function has been ended and must not run any more.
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

  /// Returns when no other thread is inside a call any more, so that what the function uses can go.
  /// From inside a call it returns at once: others may still be in theirs.
  void End();

 private:
  bool IsInsideCall() const;

  std::atomic<int> _running = 0;
  std::atomic<bool> _has_ended = false;
};

}  // namespace Engine
