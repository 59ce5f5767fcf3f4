#pragma once

#include <algorithm>
#include <deque>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/dispatchers/batcher_settings.h"
#include "core/dispatchers/heart_beat.h"
#include "core/dispatchers/time_util.h"
#include "core/results/preconditions.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core::Util {

enum class JobDroppedCause { QueueSizeExceeded, MaxRetriesReached, Canceled };

/// What to do with a batch after it was sent: nothing, or queue its jobs again. A counted retry
/// uses up one of the job's `MaxRetries`, an uncounted one doesn't.
enum class BatchRetryType { None, CountedRetry, UncountedRetry };

template <class TJob>
struct CancelableJob {
  TJob Job;
  bool IsCanceled = false;
  std::optional<std::string> CancelReason;
};

template <class TJob>
struct JobDroppedEventArgs {
  TJob Job;
  JobDroppedCause Cause;
  std::optional<std::string> CancelReason;
};

/// Collects jobs and sends them in batches: when there are enough for a full batch, or when the
/// interval has passed. It looks at every beat of its heart whether a batch is due. Jobs may be
/// added, and batches answered, on any thread.
///
/// Jobs that still wait when the batcher is destroyed are lost; `DrainBatch` saves them.
template <class TJob>
class Batcher {
 public:
  using Jobs = std::vector<TJob>;
  /// Has to be called when the batch has been sent or has failed, at once or later. Only the first
  /// call counts.
  using Callback = std::function<void(BatchRetryType)>;
  /// Sends a batch. The jobs can be read until the callback is called. An exception counts as
  /// `CountedRetry`.
  using RunJob = std::function<void(const Jobs&, Callback)>;

  /// Without a heartbeat, added jobs are ignored.
  Batcher(const std::shared_ptr<IHeartBeat>& heart_beat, RunJob run_job,
          const BatcherSettings& settings = {});
  ~Batcher() { _state->is_open = false; }
  Batcher(const Batcher&) = delete;
  Batcher& operator=(const Batcher&) = delete;

  /// When the queue is full, the oldest jobs are dropped.
  void Add(TJob job);
  void Add(Jobs jobs);

  /// Works while paused, too.
  void SendBatchImmediately();
  /// A paused batcher still collects jobs, but sends them only with `SendBatchImmediately`.
  void Pause() { _state->is_paused = true; }
  void Resume() { _state->is_paused = false; }
  bool IsPaused() const { return _state->is_paused; }

  /// Takes the next jobs out, for a caller who sends them himself. None when the queue is empty or
  /// too many batches are being sent.
  std::optional<Jobs> DrainBatch();

  int QueuedJobs() const;
  Engine::UtcTime TimeOfLastBatch() const;

  BatcherSettings Settings() const;
  /// Values that make no sense are ignored.
  void SetSettings(const BatcherSettings& settings);

  Engine::Handle OnJobDropped(std::function<void(const JobDroppedEventArgs<TJob>&)> listener) {
    return _state->job_dropped.Add(std::move(listener));
  }
  /// Listeners may cancel jobs of the batch that is about to be sent.
  Engine::Handle OnBeforeBatch(std::function<void(std::vector<CancelableJob<TJob>>&)> listener) {
    return _state->before_batch.Add(std::move(listener));
  }

 private:
  struct QueuedJob {
    TJob job;
    int retries = 0;
  };
  struct Batch {
    Jobs jobs;
    std::vector<int> retries;  // of each job
  };

  /// The callbacks of batches hold it weakly, because they may be called after the batcher has been
  /// destroyed. Functions that call listeners hold it firmly, because a listener may destroy the
  /// batcher.
  struct State : std::enable_shared_from_this<State> {
    std::mutex mutex;  // for the five below
    BatcherSettings settings;
    std::deque<QueuedJob> queue;
    int running = 0;
    Engine::Seconds interval_start = LongAgo;  // in real time, which the player can't change
    Engine::UtcTime last_batch = TimeUtil::EarliestDate;

    RunJob run_job;
    std::atomic<bool> is_open = false;
    std::atomic<bool> is_paused = false;
    std::atomic<bool> is_processing = false;
    Engine::SharedListeners<const JobDroppedEventArgs<TJob>&> job_dropped;
    Engine::SharedListeners<std::vector<CancelableJob<TJob>>&> before_batch;

    void Append(Batch jobs);
    void Process(bool ignore_paused);
    std::size_t CountDueJobs();
    Batch TakeBatch(std::size_t& due);
    void Send(Batch batch);
    void DropCancelled(Batch& batch);
    void End(Batch batch, BatchRetryType retry);
  };

  static constexpr Engine::Seconds LongAgo{-std::numeric_limits<double>::infinity()};

  const std::shared_ptr<State> _state = std::make_shared<State>();
  Engine::Handle _beats;
};

template <class TJob>
Batcher<TJob>::Batcher(const std::shared_ptr<IHeartBeat>& heart_beat, RunJob run_job,
                       const BatcherSettings& settings) {
  _state->settings = settings.Checked({.MaxQueuedJobs = 1,
                                       .MaxConcurrentBatches = 1,
                                       .MaxBatchSize = 1,
                                       .IntervalTimeSpan = Engine::Seconds{0},
                                       .MaxRetries = 0});
  _state->run_job = std::move(run_job);
  const bool has_heart = ErrorHandling::Preconditions::NotNull(heart_beat, "heartBeat");
  const bool can_send = ErrorHandling::Preconditions::NotNull(_state->run_job, "runJob");
  if (!has_heart || !can_send) return;
  _state->is_open = true;
  _beats = heart_beat->OnHeartBeat([state = _state] { state->Process(false); });
}

template <class TJob>
void Batcher<TJob>::Add(TJob job) {
  Jobs jobs;
  jobs.push_back(std::move(job));
  Add(std::move(jobs));
}

template <class TJob>
void Batcher<TJob>::Add(Jobs jobs) {
  const auto state = _state;
  if (!state->is_open) return;
  const std::size_t count = jobs.size();
  state->Append({std::move(jobs), std::vector<int>(count)});
}

template <class TJob>
void Batcher<TJob>::SendBatchImmediately() {
  const auto state = _state;
  {
    const std::scoped_lock lock(state->mutex);
    state->interval_start = LongAgo;
  }
  state->Process(true);
}

template <class TJob>
std::optional<typename Batcher<TJob>::Jobs> Batcher<TJob>::DrainBatch() {
  const std::scoped_lock lock(_state->mutex);
  auto& queue = _state->queue;
  if (queue.empty() || _state->running >= _state->settings.MaxConcurrentBatches) return {};
  Jobs jobs;
  for (int i = 0; i < _state->settings.MaxBatchSize && !queue.empty(); ++i) {
    jobs.push_back(std::move(queue.front().job));
    queue.pop_front();
  }
  return jobs;
}

template <class TJob>
int Batcher<TJob>::QueuedJobs() const {
  const std::scoped_lock lock(_state->mutex);
  return static_cast<int>(_state->queue.size());
}

template <class TJob>
Engine::UtcTime Batcher<TJob>::TimeOfLastBatch() const {
  const std::scoped_lock lock(_state->mutex);
  return _state->last_batch;
}

template <class TJob>
BatcherSettings Batcher<TJob>::Settings() const {
  const std::scoped_lock lock(_state->mutex);
  return _state->settings;
}

template <class TJob>
void Batcher<TJob>::SetSettings(const BatcherSettings& settings) {
  const std::scoped_lock lock(_state->mutex);
  _state->settings = settings.Checked(_state->settings);
}

template <class TJob>
void Batcher<TJob>::State::Append(Batch batch) {
  Jobs dropped;
  {
    const std::scoped_lock lock(mutex);
    if (queue.empty() && settings.ResetTimerOnNewBatch) {
      interval_start = Engine::Clock::Current().RealTime();
    }
    for (std::size_t i = 0; i < batch.jobs.size(); ++i) {
      while (queue.size() >= static_cast<std::size_t>(settings.MaxQueuedJobs)) {
        dropped.push_back(std::move(queue.front().job));
        queue.pop_front();
      }
      queue.push_back({std::move(batch.jobs[i]), batch.retries[i]});
    }
  }
  for (TJob& job : dropped) {
    job_dropped.Call({std::move(job), JobDroppedCause::QueueSizeExceeded, {}});
  }
}

template <class TJob>
void Batcher<TJob>::State::Process(bool ignore_paused) {
  if (is_processing.exchange(true)) return;
  struct Pass {
    ~Pass() { is_processing = false; }
    std::atomic<bool>& is_processing;
  } const pass{is_processing};

  const auto may_send = [&] { return is_open && (ignore_paused || !is_paused); };
  if (!may_send()) return;
  // Jobs that come during the pass wait for the next one.
  std::size_t due = CountDueJobs();
  while (due > 0 && may_send()) {
    Batch batch = TakeBatch(due);
    if (batch.jobs.empty()) return;
    Send(std::move(batch));
  }
}

template <class TJob>
std::size_t Batcher<TJob>::State::CountDueJobs() {
  const Engine::Seconds now = Engine::Clock::Current().RealTime();
  const std::scoped_lock lock(mutex);
  const bool has_full_batch = queue.size() >= static_cast<std::size_t>(settings.MaxBatchSize);
  if (queue.empty() || running >= settings.MaxConcurrentBatches ||
      (!has_full_batch && now - interval_start < settings.IntervalTimeSpan)) {
    return 0;
  }
  interval_start = now;
  last_batch = TimeUtil::CurrentDateTime();
  return queue.size();
}

template <class TJob>
typename Batcher<TJob>::Batch Batcher<TJob>::State::TakeBatch(std::size_t& due) {
  const std::scoped_lock lock(mutex);
  if (running >= settings.MaxConcurrentBatches) return {};
  const auto count = std::min({due, queue.size(), static_cast<std::size_t>(settings.MaxBatchSize)});
  Batch batch;
  batch.jobs.reserve(count);
  batch.retries.reserve(count);
  for (std::size_t i = 0; i < count; ++i) {
    batch.jobs.push_back(std::move(queue.front().job));
    batch.retries.push_back(queue.front().retries);
    queue.pop_front();
  }
  due -= count;
  ++running;
  return batch;
}

template <class TJob>
void Batcher<TJob>::State::Send(Batch batch) {
  const auto sent = std::make_shared<Batch>(std::move(batch));
  const auto has_ended = std::make_shared<std::atomic<bool>>(false);
  const Callback end = [state = this->weak_from_this(), sent, has_ended](BatchRetryType retry) {
    if (has_ended->exchange(true)) return;
    if (const auto alive = state.lock()) alive->End(std::move(*sent), retry);
  };
  try {
    DropCancelled(*sent);
    if (!is_open || sent->jobs.empty()) return end(BatchRetryType::None);
    run_job(sent->jobs, end);
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
    end(BatchRetryType::CountedRetry);
  }
}

template <class TJob>
void Batcher<TJob>::State::DropCancelled(Batch& batch) {
  std::vector<CancelableJob<TJob>> jobs;
  jobs.reserve(batch.jobs.size());
  for (TJob& job : batch.jobs) jobs.push_back({std::move(job), false, {}});
  before_batch.Call(jobs);

  const Batch all = std::exchange(batch, {});
  for (std::size_t i = 0; i < jobs.size(); ++i) {
    if (jobs[i].IsCanceled) continue;
    batch.jobs.push_back(std::move(jobs[i].Job));
    batch.retries.push_back(all.retries[i]);
  }
  for (auto& [job, is_canceled, reason] : jobs) {
    if (is_canceled) {
      job_dropped.Call({std::move(job), JobDroppedCause::Canceled, std::move(reason)});
    }
  }
}

template <class TJob>
void Batcher<TJob>::State::End(Batch batch, BatchRetryType retry) {
  const int max_retries = [this] {
    const std::scoped_lock lock(mutex);
    --running;
    return settings.MaxRetries;
  }();
  if (retry == BatchRetryType::None) return;
  Batch again;
  Jobs given_up;
  const bool is_counted = retry == BatchRetryType::CountedRetry;
  for (std::size_t i = 0; i < batch.jobs.size(); ++i) {
    if (is_counted && batch.retries[i] >= max_retries) {
      given_up.push_back(std::move(batch.jobs[i]));
    } else {
      again.jobs.push_back(std::move(batch.jobs[i]));
      again.retries.push_back(batch.retries[i] + is_counted);
    }
  }
  Append(std::move(again));
  for (TJob& job : given_up) {
    job_dropped.Call({std::move(job), JobDroppedCause::MaxRetriesReached, {}});
  }
}

}  // namespace Qorvel::Core::Util
