/*
 * Implements delays, the default dispatcher and the locks for exclusive tasks. A delay takes the
 * given dispatcher, else one from the factory, else an immediate one; its timer and its
 * cancellation then compete to end the task. Locks are found by id in a map that doesn't keep them
 * alive. The factory and the map are shared by the whole program, each under its own mutex, and
 * cleanup empties both.
 */
#include "core/tasks/task_util.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

#include "core/container/reflection_helper.h"
#include "core/dispatchers/immediate_thread_dispatcher.h"
#include "core/dispatchers/timer.h"

namespace Qorvel::Core::Tasks::TaskUtil {

namespace {

constexpr auto EngineTaskUtil = "Qorvel.Core.Tasks.EngineTaskUtil";

std::mutex dispatcher_mutex;
std::function<Dispatcher()> dispatcher_factory;

std::mutex exclusive_mutex;
std::map<std::string, std::weak_ptr<TaskLock>> exclusive_locks;

// The factory runs under the mutex, so it must not set a factory or start a delay without a
// dispatcher: that would lock the same mutex again.
Dispatcher DefaultDispatcher() {
  const std::scoped_lock lock(dispatcher_mutex);
  return dispatcher_factory ? dispatcher_factory() : nullptr;
}

/// A routine comes back to its own thread after every wait.
Task<> ComeBackAfter(Task<> delay) {
  co_await std::move(delay);
}

// A disposed dispatcher is passed over and the action runs on the current thread, so that the
// delay still ends.
void RunOn(const Dispatcher& dispatcher, const Util::Action& action) {
  if (dispatcher->IsDisposed()) {
    action();
  } else {
    dispatcher->Invoke(action);
  }
}

/// Owned by the clock's timer, so that it is destroyed together with that.
struct PendingDelay {
  /// True only for the first caller, who may end the task. Cancelling waits for a timer that is
  /// just running, so a timer that comes second must do nothing.
  bool Claim() { return !is_claimed.exchange(true); }

  TaskCompletionSource<> source;
  std::atomic<bool> is_claimed = false;
  Engine::Handle timer;
  std::optional<std::stop_callback<Util::Action>> cancel;
};

}  // namespace

void SetThreadDispatcherFactory(std::function<Dispatcher()> factory) {
  const std::scoped_lock lock(dispatcher_mutex);
  dispatcher_factory = std::move(factory);
}

void Cleanup() {
  using Util::ReflectionHelper::TryResolveStaticMethod;
  // Not every program has the package with the routines.
  if (const auto end_routines = TryResolveStaticMethod<void()>(EngineTaskUtil, "Cleanup")) {
    end_routines();
  }
  {
    const std::scoped_lock lock(exclusive_mutex);
    // Drops only weak references. A lock in use lives on, but its id gets a new one next time.
    exclusive_locks.clear();
  }
  SetThreadDispatcherFactory({});
}

Task<> Delay(Engine::Seconds delay, Dispatcher dispatcher, std::stop_token cancel) {
  if (!dispatcher) dispatcher = DefaultDispatcher();
  if (!dispatcher) {
    const auto anywhere = std::make_shared<Util::ImmediateThreadDispatcher>();
    // Recurses only once, as the dispatcher is now set.
    return ComeBackAfter(Delay(delay, anywhere, std::move(cancel)));
  }
  const auto pending = std::make_shared<PendingDelay>();
  pending->timer = Engine::Clock::Current().After(delay, [pending, dispatcher] {
    if (!pending->Claim()) return;
    RunOn(dispatcher, [source = pending->source] { source.SetResult(); });
  });
  // Comes after the timer is stored, because a token that is already cancelled runs this callback
  // at once, and it ends the timer. The pointer is weak since the callback lives inside the object
  // it points to.
  pending->cancel.emplace(std::move(cancel), [weak = std::weak_ptr(pending), dispatcher] {
    const auto cancelled = weak.lock();
    if (!cancelled || !cancelled->Claim()) return;
    cancelled->timer.End();
    // Copies the source, as the action may run after the pending delay has gone.
    RunOn(dispatcher, [source = cancelled->source] { source.SetCancelled(); });
  });
  return pending->source.Task();
}

namespace Detail {

std::shared_ptr<TaskLock> ExclusiveLock(const std::string& id) {
  const std::scoped_lock lock(exclusive_mutex);
  // Expired entries go first, so that only living locks count towards the limit.
  std::erase_if(exclusive_locks, [](const auto& entry) { return entry.second.expired(); });
  auto found = exclusive_locks.find(id);
  if (found == exclusive_locks.end()) {
    if (!ErrorHandling::Preconditions::False(exclusive_locks.size() >= MaxExclusiveTasks,
                                             "Too many exclusive tasks are created {0}",
                                             exclusive_locks.size())) {
      return nullptr;
    }
    found = exclusive_locks.emplace(id, std::weak_ptr<TaskLock>()).first;
  }
  auto task_lock = found->second.lock();
  // Covers a new entry as well as one whose last owner let go just now, which needs no mutex. The
  // caller must hold the result, or the lock expires.
  if (!task_lock) found->second = task_lock = std::make_shared<TaskLock>();
  return task_lock;
}

std::runtime_error TooManyExclusiveTasks() {
  return std::runtime_error("Too many exclusive tasks are created " +
                            std::to_string(MaxExclusiveTasks));
}

}  // namespace Detail

}  // namespace Qorvel::Core::Tasks::TaskUtil
