#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

#include "core/dispatchers/thread_dispatcher_base.h"
#include "core/tasks/task_lock.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Tasks::TaskUtil {

using Engine::Task;
using Engine::TaskCompletionSource;
using Engine::WhenAll;
using Dispatcher = std::shared_ptr<Util::ThreadDispatcherBase>;

/// How many ids may have exclusive runs at the same time.
constexpr int MaxExclusiveTasks = 256;

/// The dispatcher for delays that name none.
void SetThreadDispatcherFactory(std::function<Dispatcher()> factory);

/// For the end of a program or test: frame routines that run as tasks end, and so does the order of
/// exclusive runs; the dispatcher for delays is forgotten.
void Cleanup();

/// Measures real time. Ends on the thread of `dispatcher`, or of the default dispatcher. When that
/// has been disposed, it ends on a timer thread. Without either, it comes back to the thread that
/// calls it, if that runs a frame loop.
Task<> Delay(Engine::Seconds delay, Dispatcher dispatcher = {}, std::stop_token cancel = {});

/// The first of the tasks to end, whatever its outcome.
template <class T>
Task<Task<T>> WhenAny(const std::vector<Task<T>>& tasks) {
  if (tasks.empty()) throw std::invalid_argument("The tasks argument contains no tasks.");
  const TaskCompletionSource<Task<T>> first;
  for (const auto& task : tasks) {
    task.Then([first](const Task<T>& ended) { first.SetResult(ended); });
  }
  return first.Task();
}

namespace Detail {

/// The lock for `id`, kept as long as runs hold it; none when too many ids are in use.
std::shared_ptr<TaskLock> ExclusiveLock(const std::string& id);
std::runtime_error TooManyExclusiveTasks();

}  // namespace Detail

/// Starts `section`, a function that returns a task, when every earlier run with the same `id` has
/// ended.
template <std::invocable Section>
std::invoke_result_t<Section> RunExclusively(Section section, const std::string& id) {
  const auto lock = Detail::ExclusiveLock(id);
  if (!lock) return std::invoke_result_t<Section>::Failed(Detail::TooManyExclusiveTasks());
  auto run = lock->Lock(std::move(section));
  run.Then([lock](const auto&) {});
  return run;
}

}  // namespace Qorvel::Core::Tasks::TaskUtil
