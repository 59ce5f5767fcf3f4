#pragma once

#include <chrono>
#include <future>
#include <limits>
#include <optional>
#include <stdexcept>
#include <stop_token>
#include <utility>

#include "core/tasks/task_util.h"
#include "core/text/text.h"

/// Waits with a time limit. They measure real time, and never cancel the task itself.
namespace Qorvel::Core::Tasks::QTaskExtensions {

constexpr Engine::Seconds NoLimit{std::numeric_limits<double>::infinity()};

/// True when `task` ends within `timeout`. False when the time is up, or `give_up` is requested
/// before. A timeout of 0 or less sets no limit.
template <class T>
Task<bool> EndsWithin(const Task<T>& task, Engine::Seconds timeout,
                      const TaskUtil::Dispatcher& dispatcher = {}, std::stop_token give_up = {}) {
  const TaskCompletionSource<bool> is_in_time;
  const auto timer = std::make_shared<std::stop_source>();
  const auto limit = timeout > Engine::Seconds{0} ? timeout : NoLimit;
  const auto delay = TaskUtil::Delay(limit, dispatcher, timer->get_token());
  const auto forced = std::make_shared<std::stop_callback<Util::Action>>(
      std::move(give_up), [timer] { timer->request_stop(); });
  task.Then([=](const Task<T>&) {
    if (is_in_time.SetResult(true)) timer->request_stop();
  });
  delay.Then([=](const Task<>&) {
    static_cast<void>(forced);
    is_in_time.SetResult(false);
  });
  return is_in_time.Task();
}

/// Returns the task if it ends in any way within `duration`; otherwise the wait is cancelled. A
/// duration of 0 doesn't wait at all.
template <class T>
Task<Task<T>> Timeout(Task<T> task, Engine::Seconds duration,
                      TaskUtil::Dispatcher dispatcher = {}) {
  if (duration > Engine::Seconds{0}) co_await EndsWithin(task, duration, dispatcher);
  if (!task.IsCompleted()) throw Engine::TaskCancelled();
  co_return task;
}

/// Returns the result if the task is done within `timeout`. Otherwise returns none, and requests
/// `cancel`. A timeout of 0 doesn't wait at all.
template <class T>
Task<std::optional<T>> WithTimeout(Task<T> task, Engine::Seconds timeout,
                                   std::stop_source cancel = std::stop_source(std::nostopstate),
                                   TaskUtil::Dispatcher dispatcher = {}) {
  if (timeout < Engine::Seconds{0}) {
    throw std::out_of_range("wrong timeout: " + ToText(timeout.count()));
  }
  if (!task.IsCompleted() && timeout > Engine::Seconds{0}) {
    co_await EndsWithin(task, timeout, dispatcher);
  }
  if (task.IsDone()) co_return task.Result();
  cancel.request_stop();
  task.Then([](const Task<T>& ended) {
    ended.Error();
  });  // so that a later failure isn't logged as forgotten
  co_return std::nullopt;
}

/// Blocks the calling thread for at most `timeout` of real time, until the task has ended.
template <class T>
void SafeWait(const Task<T>& task, Engine::Seconds timeout) {
  const auto ended = std::make_shared<std::promise<void>>();
  task.Then([ended](const Task<T>&) { ended->set_value(); });
  ended->get_future().wait_for(timeout);
}

}  // namespace Qorvel::Core::Tasks::QTaskExtensions
