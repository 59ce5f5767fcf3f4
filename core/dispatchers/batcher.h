#pragma once

#include <algorithm>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/dispatchers/batcher_settings.h"
#include "core/dispatchers/heart_beat.h"
#include "core/dispatchers/time_util.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core::Util {

enum class JobDroppedCause { QueueSizeExceeded, MaxRetriesReached, Canceled };

/// What becomes of a batch that has been sent: nothing, or its jobs are queued again, and the retry
/// counts towards `MaxRetries` or doesn't.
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

/// Collects jobs and hands them over in batches: when a full batch is waiting, or when the interval
/// has passed. Decides on every beat of its heart; jobs and answers may come from any thread.
///
/// Jobs that wait when the batcher goes are lost; `DrainBatch` takes them out before.
template <class TJob>
class Batcher {
 public:
  using Jobs = std::vector<TJob>;
  /// Told once what became of the batch, at once or later; further calls change nothing.
  using Callback = std::function<void(BatchRetryType)>;
  /// A batch whose sending throws is a counted retry.
  using RunJob = std::function<void(Jobs, Callback)>;

  /// Without a heartbeat it takes no jobs.
  Batcher(const std::shared_ptr<IHeartBeat>& heart_beat, RunJob run_job,
          const BatcherSettings& settings = {});
  ~Batcher() { _state->is_open = false; }
  Batcher(const Batcher&) = delete;
  Batcher& operator=(const Batcher&) = delete;

  /// The oldest jobs make room when the queue is full.
  void Add(TJob job);
  void Add(Jobs jobs);

  /// Also while paused.
  void SendBatchImmediately();
  /// A paused batcher takes jobs and sends none on its own.
  void Pause() { _state->is_paused = true; }
  void Resume() { _state->is_paused = false; }
  bool IsPaused() const { return _state->is_paused; }

  /// The next jobs for a caller who sends them himself; none when the queue is empty or too many
  /// batches are on their way.
  std::optional<Jobs> DrainBatch();

  int QueuedJobs() const;
  Engine::UtcTime TimeOfLastBatch() const;

  BatcherSettings Settings() const;
  /// Values that make no sense leave the old ones in place.
  void SetSettings(const BatcherSettings& settings);

  Engine::Handle OnJobDropped(std::function<void(const JobDroppedEventArgs<TJob>&)> listener) {
    return _state->job_dropped.Add(std::move(listener));
  }
  /// Listeners may cancel jobs of the batch that is about to leave.
  Engine::Handle OnBeforeBatch(std::function<void(std::vector<CancelableJob<TJob>>&)> listener) {
    return _state->before_batch.Add(std::move(listener));
  }

 private:
  struct QueuedJob {
    TJob job;
    int retries = 0;
  };
  using Batch = std::vector<QueuedJob>;

  /// Batches on their way hold it weakly: their answers may come after the batcher's end. Whoever
  /// calls listeners holds it firmly: they may end the batcher.
  struct State : std::enable_shared_from_this<State> {
    std::mutex mutex;  // for the five below
    BatcherSettings settings;
    std::deque<QueuedJob> queue;
    int running = 0;
    Engine::UtcTime interval_start = TimeUtil::EarliestDate;
    Engine::UtcTime last_batch = TimeUtil::EarliestDate;

    RunJob run_job;
    std::atomic<bool> is_open = false;
    std::atomic<bool> is_paused = false;
    std::atomic<bool> is_processing = false;
    Engine::SharedListeners<const JobDroppedEventArgs<TJob>&> job_dropped;
    Engine::SharedListeners<std::vector<CancelableJob<TJob>>&> before_batch;

    void Append(Batch jobs);
    void Process(bool ignore_paused);
    std::size_t CountDueJobs(Engine::UtcTime now);
    Batch TakeBatch(std::size_t& due);
    void Send(Batch batch);
    void DropCancelled(Batch& batch);
    void End(Batch batch, BatchRetryType retry);
  };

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
  if (!heart_beat || !_state->run_job) return;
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
  Batch batch;
  batch.reserve(jobs.size());
  for (auto& job : jobs) batch.push_back({std::move(job)});
  state->Append(std::move(batch));
}

template <class TJob>
void Batcher<TJob>::SendBatchImmediately() {
  const auto state = _state;
  {
    const std::scoped_lock lock(state->mutex);
    state->interval_start = TimeUtil::EarliestDate;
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
void Batcher<TJob>::State::Append(Batch jobs) {
  Batch dropped;
  {
    const std::scoped_lock lock(mutex);
    if (queue.empty() && settings.ResetTimerOnNewBatch) {
      interval_start = TimeUtil::CurrentDateTime();
    }
    for (auto& job : jobs) {
      while (queue.size() >= static_cast<std::size_t>(settings.MaxQueuedJobs)) {
        dropped.push_back(std::move(queue.front()));
        queue.pop_front();
      }
      queue.push_back(std::move(job));
    }
  }
  for (auto& [job, retries] : dropped) {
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
  std::size_t due = CountDueJobs(TimeUtil::CurrentDateTime());
  while (due > 0 && may_send()) {
    Batch batch = TakeBatch(due);
    if (batch.empty()) return;
    Send(std::move(batch));
  }
}

template <class TJob>
std::size_t Batcher<TJob>::State::CountDueJobs(Engine::UtcTime now) {
  const std::scoped_lock lock(mutex);
  const bool has_full_batch = queue.size() >= static_cast<std::size_t>(settings.MaxBatchSize);
  if (queue.empty() || running >= settings.MaxConcurrentBatches ||
      (!has_full_batch && now - interval_start < settings.IntervalTimeSpan)) {
    return 0;
  }
  interval_start = last_batch = now;
  return queue.size();
}

template <class TJob>
typename Batcher<TJob>::Batch Batcher<TJob>::State::TakeBatch(std::size_t& due) {
  const std::scoped_lock lock(mutex);
  if (running >= settings.MaxConcurrentBatches) return {};
  const auto count = std::min({due, queue.size(), static_cast<std::size_t>(settings.MaxBatchSize)});
  const auto end = queue.begin() + static_cast<std::ptrdiff_t>(count);
  Batch batch(std::make_move_iterator(queue.begin()), std::make_move_iterator(end));
  queue.erase(queue.begin(), end);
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
    if (!is_open || sent->empty()) return end(BatchRetryType::None);
    Jobs jobs;
    jobs.reserve(sent->size());
    for (const auto& [job, retries] : *sent) jobs.push_back(job);
    run_job(std::move(jobs), end);
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
    end(BatchRetryType::CountedRetry);
  }
}

template <class TJob>
void Batcher<TJob>::State::DropCancelled(Batch& batch) {
  std::vector<CancelableJob<TJob>> jobs;
  jobs.reserve(batch.size());
  for (const auto& [job, retries] : batch) jobs.push_back({job, false, {}});
  before_batch.Call(jobs);

  auto cancelable = jobs.begin();
  std::erase_if(batch, [&](const QueuedJob&) { return (cancelable++)->IsCanceled; });
  for (auto& [job, is_canceled, reason] : jobs) {
    if (is_canceled) {
      job_dropped.Call({std::move(job), JobDroppedCause::Canceled, std::move(reason)});
    }
  }
}

template <class TJob>
void Batcher<TJob>::State::End(Batch batch, BatchRetryType retry) {
  Batch again;
  Batch given_up;
  const int max_retries = [this] {
    const std::scoped_lock lock(mutex);
    --running;
    return settings.MaxRetries;
  }();
  if (retry == BatchRetryType::None) return;
  for (auto& job : batch) {
    const bool is_counted = retry == BatchRetryType::CountedRetry;
    if (is_counted && job.retries >= max_retries) {
      given_up.push_back(std::move(job));
      continue;
    }
    job.retries += is_counted;
    again.push_back(std::move(job));
  }
  Append(std::move(again));
  for (auto& [job, retries] : given_up) {
    job_dropped.Call({std::move(job), JobDroppedCause::MaxRetriesReached, {}});
  }
}

}  // namespace Qorvel::Core::Util
