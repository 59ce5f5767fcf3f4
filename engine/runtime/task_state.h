#pragma once

#include <atomic>
#include <exception>

namespace Engine {

enum class TaskStatus : unsigned char { Running, Done, Failed, Cancelled };

/// What runs when a task has ended. Its memory belongs to whoever waits.
class Continuation {
 public:
  virtual void Run() noexcept = 0;
  /// Whoever waits has gone, and needs no outcome.
  virtual bool HasGone() const { return false; }

 protected:
  ~Continuation() = default;

 private:
  friend class TaskState;
  Continuation* _next = nullptr;
};

/// The part that all copies of a task share: its outcome, who waits for it, and how many copies
/// there are. Any thread may end the task. The first outcome is final.
class TaskState {
 public:
  TaskState(const TaskState&) = delete;
  TaskState& operator=(const TaskState&) = delete;

  /// `Running` until every thread can read the outcome.
  TaskStatus Status() const;
  /// The exception that the task failed with, or null. Once somebody has read it, it isn't logged
  /// as forgotten.
  std::exception_ptr Error() const;
  /// Throws the failure, `TaskCancelled`, or a `std::logic_error` while the task is running.
  void ThrowIfNotDone() const;

  /// True only for the first caller, who then sets the outcome.
  bool Claim() { return !_claimed.exchange(true); }
  void SetError(std::exception_ptr error);
  /// Makes the outcome visible, and returns the waiting continuations, which have to be given to
  /// `RunAll`.
  Continuation* Publish();

  /// False when the task has already ended: then `continuation` is never run.
  bool Add(Continuation& continuation);
  /// Whether some have waited for it, and all of them have gone.
  bool IsPointless() const;
  /// Runs them in the order in which they were added. When too many would run inside each other,
  /// the rest runs later.
  static void RunAll(Continuation* newest_first);

  void Hold() { _holders.fetch_add(1, std::memory_order_relaxed); }
  void LetGo();
  bool IsHeldOnce() const { return _holders.load(std::memory_order_acquire) == 1; }

 protected:
  TaskState() = default;
  virtual ~TaskState();
  virtual void Destroy() = 0;

 private:
  std::atomic<Continuation*> _waiting = nullptr;
  std::exception_ptr _error;
  TaskState* _next_to_destroy = nullptr;
  std::atomic<int> _holders = 1;
  std::atomic<bool> _claimed = false;
  TaskStatus _outcome = TaskStatus::Done;
  mutable std::atomic<bool> _error_seen = false;
};

/// Thrown by waiting for a task that was cancelled; a routine that lets it pass is cancelled too.
class TaskCancelled : public std::exception {
 public:
  const char* what() const noexcept override { return "The task was cancelled."; }
};

}  // namespace Engine
