#include "services/log/batched_log_service.h"

#include <algorithm>
#include <utility>

#include "core/results/multi_preconditions.h"

namespace Qorvel::Qdk::Services::Log {

using Core::JsonUtil::JsonObject;
using Core::Util::BatchRetryType;
using Core::Util::Fail;
using Engine::Task;

namespace {

/// A task that has failed counts as a batch that has failed.
bool HasFailed(const Task<LogBatchResult>& sent) {
  return !sent.IsDone() || !sent.Result().IsSuccessful();
}

Task<LogBatchResult> Accepted(std::size_t count) {
  return Task<LogBatchResult>::Done(std::vector<LogResult>(count, LogResult::Success()));
}

}  // namespace

BatchedLogService::BatchedLogService(std::shared_ptr<LogServiceBase> service,
                                     const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat,
                                     Settings settings, std::shared_ptr<Common::JobStorage> storage)
    : _service(std::move(service)),
      _stored(std::move(storage)),
      _entries(
          heart_beat,
          [this](auto entries, auto end) { SendEntries(std::move(entries), std::move(end)); },
          settings.Entries),
      _metrics(
          heart_beat,
          [this](auto metrics, auto end) { SendMetrics(std::move(metrics), std::move(end)); },
          settings.Metrics),
      _loading(_stored.Load()),
      _beats(heart_beat->OnHeartBeat([this] { QueueLoaded(); })) {}

void BatchedLogService::QueueLoaded() {
  if (!_loading.IsCompleted()) return;
  _beats.End();
  if (_loading.IsDone()) _entries.Add(_loading.Result());
}

Task<LogResult> BatchedLogService::Log(LogEntry entry) {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.NotNullOrEmpty(entry.Level, "!string.IsNullOrEmpty(level)");
  checks.False(entry.Entry.IsEmpty(), "entry.Count > 0");
  if (!checks.IsSuccessful()) return Task<LogResult>::Done(Fail(checks.ErrorMessage()));
  _stored.Store(entry);
  _entries.Add(std::move(entry));
  return Task<LogResult>::Done(LogResult::Success());
}

Task<LogBatchResult> BatchedLogService::Log(std::vector<LogEntry> entries, JsonObject modifiers) {
  for (const auto& [key, value] : modifiers) _modifiers[key] = value;
  for (auto& entry : entries) _stored.Store(entry);
  const std::size_t count = entries.size();
  _entries.Add(std::move(entries));
  return Accepted(count);
}

Task<LogResult> BatchedLogService::LogPerformance(PerformanceMetric metric) {
  _metrics.Add(std::move(metric));
  return Task<LogResult>::Done(LogResult::Success());
}

Task<LogBatchResult> BatchedLogService::LogPerformance(std::vector<PerformanceMetric> metrics) {
  const std::size_t count = metrics.size();
  _metrics.Add(std::move(metrics));
  return Accepted(count);
}

void BatchedLogService::SendEntries(Jobs<LogEntry> entries, Callback<LogEntry> end) {
  _stored.BeginBatch();
  _service->Log(entries, std::exchange(_modifiers, {}))
      .Then([stored = _stored, entries, end](const Task<LogBatchResult>& sent) {
        const bool has_failed = HasFailed(sent);
        const auto results = has_failed ? std::vector<LogResult>() : sent.Result().SuccessValue();
        std::vector<int> done;
        for (std::size_t i = 0; i < std::min(entries.size(), results.size()); ++i) {
          if (results[i].IsSuccessful()) done.push_back(entries[i].Place);
        }
        stored.Remove(done);
        end(has_failed ? BatchRetryType::CountedRetry : BatchRetryType::None);
      });
}

void BatchedLogService::SendMetrics(Jobs<PerformanceMetric> metrics,
                                    Callback<PerformanceMetric> end) {
  _service->LogPerformance(std::move(metrics)).Then([end](const Task<LogBatchResult>& sent) {
    end(HasFailed(sent) ? BatchRetryType::CountedRetry : BatchRetryType::None);
  });
}

void BatchedLogService::Flush() {
  _entries.SendBatchImmediately();
  _metrics.SendBatchImmediately();
}

void BatchedLogService::PauseBatchers() {
  _entries.Pause();
  _metrics.Pause();
}

void BatchedLogService::ResumeBatchers() {
  _entries.Resume();
  _metrics.Resume();
}

}  // namespace Qorvel::Qdk::Services::Log
