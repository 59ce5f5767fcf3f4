#include "core/routines/engine_task_util.h"

#include <memory>
#include <stdexcept>
#include <utility>

#include "core/tasks/task_timeouts.h"

namespace Qorvel::Core::Tasks::EngineTaskUtil {

using CustomCoroutines::Routine;
using Engine::Task;

namespace {

int running_coroutines = 0;

Task<> TakeSteps(Routine routine, std::stop_token cancel) {
  while (!cancel.stop_requested() && routine.MoveNext()) {
    Routine::Value awaited = routine.TakeCurrent();
    if (const auto* task = std::get_if<Task<>>(&awaited)) {
      co_await *task;
    } else if (auto* child = std::get_if<Routine>(&awaited)) {
      co_await TakeSteps(std::move(*child), cancel);
    } else {
      std::rethrow_exception(std::get<std::exception_ptr>(awaited));
    }
  }
}

}  // namespace

Task<> RunEngineCoroutine(Routine routine, std::stop_token cancel) {
  if (running_coroutines >= MaxEngineCoroutines) {
    return Task<>::Failed(std::runtime_error("Too many engine coroutines are created."));
  }
  ++running_coroutines;
  const Engine::TaskCompletionSource<> outcome;
  const auto cancelling = std::make_shared<std::stop_callback<std::function<void()>>>(
      cancel, [outcome] { outcome.SetCancelled(); });
  TakeSteps(std::move(routine), cancel).Then([outcome, cancelling](const Task<>& ended) {
    --running_coroutines;
    QTaskExtensions::MarshalResults(outcome, ended);
  });
  return outcome.Task();
}

Routine ToEngineCoroutine(Task<> task, Engine::Seconds timeout) {
  co_yield QTaskExtensions::EndsWithin(task, timeout);
}

}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
