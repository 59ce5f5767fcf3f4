#pragma once

#include <any>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Core::CustomCoroutines {

/// What routines may wait for beside tasks and other routines.
class ICoroutineWait {
 public:
  virtual ~ICoroutineWait() = default;

  virtual bool IsDone() const = 0;
  /// Calls back once, when it is done. Several routines may wait.
  virtual void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) = 0;
  /// Called when a routine that waits was stopped.
  virtual void Cancel() {}
};

/// Ends when somebody calls `Notify`, on any thread.
class WaitForNotify final : public ICoroutineWait {
 public:
  void Notify();

  bool IsDone() const override { return _is_notified; }
  void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) override;

 private:
  std::mutex _mutex;
  std::vector<Util::Action> _callbacks;
  std::atomic<bool> _is_notified = false;
};

/// A pause on the dispatcher's own time: `co_yield std::make_shared<Wait>(2s);` It begins when the
/// first routine waits.
class Wait final : public ICoroutineWait, public std::enable_shared_from_this<Wait> {
 public:
  explicit Wait(Engine::Seconds time) : _time(time) {}

  bool IsDone() const override { return _end.IsDone(); }
  void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) override;

 private:
  const Engine::Seconds _time;
  std::once_flag _has_begun;
  std::unique_ptr<Util::ITimer> _timer;
  WaitForNotify _end;
};

/// Lets the routines of a runner yield values of other kinds.
class ICoroutineAdapter {
 public:
  virtual ~ICoroutineAdapter() = default;

  /// What to wait for in place of the value, or null when it isn't this adapter's.
  virtual std::shared_ptr<ICoroutineWait> Convert(const std::any& value) = 0;
};
using Adapters = std::vector<std::shared_ptr<ICoroutineAdapter>>;

/// What the first of the adapters that knows the value makes of it. Throws when none does.
std::shared_ptr<ICoroutineWait> ToWait(const std::any& value, const Adapters& adapters);

}  // namespace Qorvel::Core::CustomCoroutines
