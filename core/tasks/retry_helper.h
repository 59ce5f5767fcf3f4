#pragma once

#include <algorithm>
#include <functional>
#include <limits>
#include <memory>
#include <mutex>
#include <stop_token>
#include <utility>

#include "core/tasks/task_util.h"

namespace Qorvel::Core::Tasks {

/// How often an operation is retried, and how long the waits are.
struct RetrySettings {
  static constexpr int Unlimited = std::numeric_limits<int>::max();

  /// Without the first attempt.
  int MaxRetries = Unlimited;
  Engine::Seconds InitialDelay{1};
  /// The factor by which each wait is longer than the one before.
  double RetryIntervalMultiplier = 2;
  Engine::Seconds MaxRetryDelay{60};

  /// Reports values that make no sense as failed checks. They are used all the same.
  void Check() const {
    using ErrorHandling::Preconditions;
    constexpr Engine::Seconds None{0};
    Preconditions::True(RetryIntervalMultiplier >= 1, "retryIntervalMultiplier >= 1");
    Preconditions::True(MaxRetryDelay >= None, "maxRetryDelay >= TimeSpan.Zero");
    Preconditions::True(MaxRetries >= 0, "For infinite retries, set maxRetries to int.MaxValue");
    Preconditions::True(InitialDelay >= None, "initialDelay >= TimeSpan.Zero");
  }

  /// How long to wait after a wait of `delay`.
  Engine::Seconds After(Engine::Seconds delay) const {
    return std::min(delay * RetryIntervalMultiplier, MaxRetryDelay);
  }
};

/// Runs an operation until it succeeds or has been tried often enough, with growing waits between
/// the attempts. The outcome is that of the last attempt. A cancelled attempt is not repeated.
template <class TResult>
class RetryHelper {
 public:
  using Operation = std::function<Engine::Task<TResult>()>;

  RetryHelper(Operation operation, const RetrySettings& settings,
              TaskUtil::Dispatcher dispatcher = {})
      : _run(std::make_shared<Run>(std::move(operation), settings, std::move(dispatcher))) {
    settings.Check();
  }

  /// Starts the first attempt. Called once; the attempts go on when the helper has gone.
  Engine::Task<TResult> RunTask() { return TryUntilDone(_run); }

  /// Cuts the current wait short, if there is one. From any thread.
  void ForceRetryNow() { _run->Wait().request_stop(); }
  /// Allows no further retries: the running attempt is the last one, or during a wait the next one.
  /// For any thread.
  void Stop() { _run->is_stopped = true; }

 private:
  struct Run {
    Run(Operation operation_, const RetrySettings& settings_, TaskUtil::Dispatcher dispatcher_)
        : operation(std::move(operation_)),
          settings(settings_),
          dispatcher(std::move(dispatcher_)) {}

    Engine::Task<TResult> Try() const {
      try {
        return operation();
      } catch (...) {
        return Engine::Task<TResult>::Failed(std::current_exception());
      }
    }

    std::stop_token BeginWait() {
      const std::scoped_lock lock(mutex);
      wait = {};
      return wait.get_token();
    }

    std::stop_source Wait() {
      const std::scoped_lock lock(mutex);
      return wait;
    }

    const Operation operation;
    const RetrySettings settings;
    const TaskUtil::Dispatcher dispatcher;
    std::atomic<bool> is_stopped = false;
    std::mutex mutex;
    std::stop_source wait{std::nostopstate};
  };

  static Engine::Task<TResult> TryUntilDone(std::shared_ptr<Run> run) {
    const auto& settings = run->settings;
    Engine::Seconds delay = settings.InitialDelay;
    for (int retries = 0;; ++retries) {
      const auto attempt = run->Try();
      co_await attempt.Ended();
      if (run->is_stopped || retries >= settings.MaxRetries || attempt.IsCancelled() ||
          (attempt.IsDone() && attempt.Result().IsSuccessful())) {
        co_return co_await attempt;
      }
      attempt.Error();  // only the last attempt's error matters
      const auto forced = run->BeginWait();
      const auto wait = TaskUtil::Delay(delay, run->dispatcher, forced);
      co_await wait.Ended();
      if (wait.IsCancelled() && !forced.stop_requested()) co_return co_await attempt;  // time is up
      delay = settings.After(delay);
    }
  }

  const std::shared_ptr<Run> _run;
};

}  // namespace Qorvel::Core::Tasks
