#pragma once

#include <any>
#include <memory>
#include <vector>

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Core::CustomCoroutines {

/// What a routine may wait for beside tasks and other routines.
class ICoroutineWait {
 public:
  virtual ~ICoroutineWait() = default;

  virtual bool IsDone() const = 0;
  /// Calls back once, when it is done.
  virtual void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) = 0;
  /// Called when the routine was stopped.
  virtual void Cancel() = 0;
};

/// A pause on the dispatcher's own time: `co_yield std::make_shared<Wait>(2s);`
class Wait final : public ICoroutineWait, public std::enable_shared_from_this<Wait> {
 public:
  explicit Wait(Engine::Seconds time) : _time(time) {}

  bool IsDone() const override { return _is_done; }
  void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) override;
  void Cancel() override { _timer.reset(); }

 private:
  const Engine::Seconds _time;
  std::unique_ptr<Util::ITimer> _timer;
  bool _is_done = false;
};

/// Ends when somebody calls `Notify`, on the dispatcher's thread.
class WaitForNotify final : public ICoroutineWait {
 public:
  void Notify();

  bool IsDone() const override { return _is_notified; }
  void NotifyWhenDone(Util::ThreadDispatcherBase& dispatcher, Util::Action callback) override;
  void Cancel() override { _callbacks.clear(); }

 private:
  std::vector<Util::Action> _callbacks;
  bool _is_notified = false;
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
