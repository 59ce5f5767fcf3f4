/*
 * Drives a routine to its end as a task. `RunEngineCoroutine` registers a `Run`, then `TakeSteps`
 * goes to the main thread and awaits whatever each step yields, with child routines under the same
 * `Run`. The set `runs`, guarded by `runs_mutex`, holds the count against the limit and lets
 * `PumpEngineCoroutines` and `Cleanup` reach the routines. A run leaves the set when its routine
 * ends or is cancelled.
 */
#include "core/routines/engine_task_util.h"

#include <any>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <stdexcept>
#include <utility>

#include "core/container/reflection_helper.h"
#include "core/dispatchers/immediate_thread_dispatcher.h"
#include "core/routines/engine_coroutine_adapter.h"
#include "core/tasks/task_timeouts.h"
#include "engine/runtime/waits.h"

namespace Qorvel::Core::Tasks::EngineTaskUtil {

using CustomCoroutines::ICoroutineWait;
using CustomCoroutines::Routine;
using Engine::Task;

namespace {

struct Run {
  Engine::TaskCompletionSource<> outcome;
  std::stop_source stop;
  std::optional<std::stop_callback<std::function<void()>>> cancelling;
  /// The next frame, while the routine waits for it. For the main thread.
  std::shared_ptr<CustomCoroutines::WaitForNotify> frame;
};

std::mutex runs_mutex;
std::set<std::shared_ptr<Run>> runs;

/// Returns false when too many routines are running.
bool Register(const std::shared_ptr<Run>& run) {
  static const bool is_known = [] {  // `TaskUtil::Cleanup` finds our `Cleanup` by its name
    Util::ReflectionHelper::Register("Qorvel.Core.Tasks.EngineTaskUtil.Cleanup",
                                     std::function<void()>(Cleanup));
    return true;
  }();
  // Count and insertion share one lock, so two threads can't both take the last place: with 255
  // runs one more gets in, with 256 none.
  const std::scoped_lock lock(runs_mutex);
  const bool has_room = ErrorHandling::Preconditions::False(
      runs.size() >= MaxEngineCoroutines, "Too many engine coroutines are created {0}",
      runs.size());
  if (has_room) runs.insert(run);
  return has_room && is_known;
}

void Unregister(const std::shared_ptr<Run>& run) {
  const std::scoped_lock lock(runs_mutex);
  runs.erase(run);
}

void Cancel(const std::shared_ptr<Run>& run) {
  Unregister(run);
  // The lock must be free again here: stop callbacks run inside `request_stop`, and a routine that
  // ends through them calls `Unregister` itself.
  run->stop.request_stop();
  run->outcome.SetCancelled();
}

Task<> End(std::shared_ptr<ICoroutineWait> wait) {
  static Util::ImmediateThreadDispatcher dispatcher;
  if (wait->IsDone()) return Task<>::Done();
  const Engine::TaskCompletionSource<> done;
  wait->NotifyWhenDone(dispatcher, [done] { done.SetResult(); });
  return done.Task();
}

/// A cancelled routine doesn't wait any longer: what it waits for may never come.
Task<> WaitFor(Task<> awaited, std::stop_token stop) {
  const Engine::TaskCompletionSource<> end;
  // If the stop was requested before, the callback runs in this constructor, and `end` is
  // cancelled before `awaited` is even looked at.
  const std::stop_callback cancelling(std::move(stop), [end] { end.SetCancelled(); });
  awaited.Then([end](const Task<>& ended) { QTaskExtensions::MarshalResults(end, ended); });
  co_await end.Task();
}

Task<> TakeSteps(Routine routine, std::shared_ptr<Run> run) {
  static const CustomCoroutines::Adapters adapters{
      std::make_shared<CustomCoroutines::EngineCoroutineAdapter>()};
  co_await Engine::MainThread();
  while (!run->stop.stop_requested() && routine.MoveNext()) {
    Routine::Value awaited = routine.TakeCurrent();
    if (const auto* value = std::get_if<std::any>(&awaited)) {
      const auto wait = CustomCoroutines::ToWait(*value, adapters);
      run->frame = std::dynamic_pointer_cast<CustomCoroutines::WaitForNotify>(wait);
      awaited = wait;
    }
    if (auto* task = std::get_if<Task<>>(&awaited)) {
      co_await WaitFor(std::move(*task), run->stop.get_token());
    } else if (auto* child = std::get_if<Routine>(&awaited)) {
      co_await TakeSteps(std::move(*child), run);
    } else if (auto* wait = std::get_if<std::shared_ptr<ICoroutineWait>>(&awaited)) {
      co_await WaitFor(End(*wait), run->stop.get_token());
    } else {
      std::rethrow_exception(std::get<std::exception_ptr>(awaited));
    }
  }
}

}  // namespace

Task<> RunEngineCoroutine(Routine routine, std::stop_token cancel) {
  const auto run = std::make_shared<Run>();
  if (!Register(run)) {
    return Task<>::Failed(std::runtime_error("Too many engine coroutines are created."));
  }
  // The callback is a member of the run, so a strong pointer would keep the run alive through
  // itself. A `cancel` that is already requested cancels right here, and `TakeSteps` then takes no
  // step.
  run->cancelling.emplace(std::move(cancel), [weak = std::weak_ptr(run)] {
    if (const auto cancelled = weak.lock()) Cancel(cancelled);
  });
  TakeSteps(std::move(routine), run).Then([run](const Task<>& ended) {
    Unregister(run);
    QTaskExtensions::MarshalResults(run->outcome, ended);
  });
  return run->outcome.Task();
}

Routine ToEngineCoroutine(Task<> task, Engine::Seconds timeout) {
  // Captures nothing, so its routines may outlive it; `awaited` lives in their own frames. The
  // inner routine starts at once, so the timeout counts from this call and a place is taken even
  // if the returned routine never runs.
  const auto wait_for = [](auto awaited) -> Routine { co_yield awaited; };
  return wait_for(RunEngineCoroutine(wait_for(QTaskExtensions::EndsWithin(task, timeout))));
}

void PumpEngineCoroutines() {
  // Works on a copy, as a notified routine may end and lock `runs_mutex` in `Unregister`.
  const auto running = [] {
    const std::scoped_lock lock(runs_mutex);
    return runs;
  }();
  for (const auto& run : running) {
    // The field is emptied before the call, because the routine may store its next frame there
    // while it is being notified.
    if (const auto frame = std::exchange(run->frame, {})) frame->Notify();
  }
}

void Cleanup() {
  std::set<std::shared_ptr<Run>> ended;
  {
    const std::scoped_lock lock(runs_mutex);
    ended.swap(runs);
  }
  for (const auto& run : ended) Cancel(run);
}

}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
