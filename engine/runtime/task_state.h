#pragma once

#include <atomic>
#include <exception>

namespace Engine {

enum class TaskStatus : unsigned char { Running, Done, Failed, Cancelled };

/// What waits for a task. The memory belongs to whoever waits.
class Continuation {
 public:
  virtual void Run() noexcept = 0;

 protected:
  ~Continuation() = default;

 private:
  friend class TaskState;
  Continuation* _next = nullptr;
};

/// The shared part of a task: its outcome, who waits for it, and how many hold it. Any thread may
/// complete it, and the first outcome is final.
class TaskState {
 public:
  TaskState(const TaskState&) = delete;
  TaskState& operator=(const TaskState&) = delete;

  /// `Running` until the outcome can be read by everybody.
  TaskStatus Status() const;
  /// The failure, or none. Whoever reads it has taken note: it is not logged as forgotten any more.
  std::exception_ptr Error() const;
  /// Throws the failure, or `TaskCancelled`.
  void ThrowIfNotDone() const;

  /// True for the one who may decide the outcome.
  bool Claim() { return !_claimed.exchange(true); }
  void SetError(std::exception_ptr error);
  /// Makes the claimed outcome known and returns those who waited, to be given to `RunAll`.
  Continuation* Publish();

  /// False when the task has ended already: then nothing will run.
  bool Add(Continuation& continuation);
  /// Runs them at once, in the order they came; deep chains are put off until the stack has
  /// unwound.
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
