/*
 * Puts batching and storage in front of another log service. Entries are stored, queued in a
 * batcher and handed to that service in batches; its answer decides which leave the storage and
 * whether the batch is retried. Metrics take the same way without storage. Each heartbeat pauses
 * or resumes both batchers and queues what earlier launches left, once that is loaded. Modifiers
 * wait in `_modifiers` and in the preferences until a batch takes them, and return there if it
 * fails.
 */
#include "services/log/batched_log_service.h"

#include <algorithm>
#include <utility>

#include "core/json/json.h"
#include "core/results/multi_preconditions.h"
#include "services/log/stored_log.h"

namespace Qorvel::Qdk::Services::Log {

namespace Json = Core::JsonUtil::Json;
using Core::JsonUtil::JsonObject;
using Core::Util::BatchRetryType;
using Core::Util::Fail;
using Engine::Task;

namespace {

/// A task that has failed counts as a batch that has failed.
BatchRetryType RetryAfter(const Task<LogBatchResult>& sent) {
  const bool has_failed = !sent.IsDone() || !sent.Result().IsSuccessful();
  return has_failed ? BatchRetryType::CountedRetry : BatchRetryType::None;
}

Task<LogBatchResult> Accepted(std::size_t count) {
  return Task<LogBatchResult>::Done(std::vector<LogResult>(count, LogResult::Success()));
}

JsonObject LoadModifiers(const std::shared_ptr<Core::Util::Preferences>& preferences) {
  if (!preferences) return {};
  // Text that isn't a JSON object counts as no modifiers.
  const auto json =
      Json::Deserialize(preferences->GetString(BatchedLogService::BatchModifiersPreferencesKey));
  const auto* modifiers = json.As<JsonObject>();
  return modifiers ? *modifiers : JsonObject();
}

}  // namespace

LogEntryDroppedEventArgs ToDroppedEntry(const Core::Util::JobDroppedEventArgs<LogEntry>& dropped) {
  using enum LogEntryDroppedCause;
  using Core::Util::JobDroppedCause;
  const auto& [entry, cause, reason] = dropped;
  if (cause == JobDroppedCause::QueueSizeExceeded) return {entry, QueueSizeExceeded, {}};
  if (cause == JobDroppedCause::MaxRetriesReached) return {entry, MaxRetriesReached, {}};
  // Flood control arrives as a cancellation whose reason is the name of the cause. The reason
  // "CallsSentMaxFloodControl" gives that cause and no CancelReason, while a cancellation for
  // another reason stays Canceled and keeps its text.
  for (const auto flood_control : {CallsSentMaxFloodControl, BatchesSentMaxFloodControl}) {
    if (reason == Core::EnumName(flood_control)) return {entry, flood_control, {}};
  }
  return {entry, Canceled, cause == JobDroppedCause::Canceled ? reason : "unknown"};
}

// Members are set up in the order of their declaration: the modifiers are read through `_stores`,
// and the heartbeat is connected after the batchers and the loading, which Beat uses. The last two
// handles pass on the begin events of the inner service as this one's own.
BatchedLogService::BatchedLogService(std::shared_ptr<LogServiceBase> service,
                                     const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat,
                                     Settings settings, Stores stores)
    : _service(std::move(service)),
      _stores(std::move(stores)),
      _modifiers(LoadModifiers(_stores.Preferences)),
      _entries(
          heart_beat,
          [this](auto entries, auto end) { SendEntries(std::move(entries), std::move(end)); },
          settings.Entries),
      _metrics(
          heart_beat,
          [this](auto metrics, auto end) { SendMetrics(std::move(metrics), std::move(end)); },
          settings.Metrics),
      _loading(StoredLog::Load({_stores.Log, _stores.Queue})),
      _beats(heart_beat->OnHeartBeat([this] { Beat(); })),
      _begin_log(_service->OnBeginLog([this](const auto& call) { RaiseBegin(call); })),
      _begin_log_batch(_service->OnBeginLogBatch([this](const auto& call) { RaiseBegin(call); })) {}

void BatchedLogService::Beat() {
  if (_loading && _loading->IsCompleted()) QueueLoaded();
  if (_is_paused || _service->HoldsBack()) {
    _entries.Pause();
    _metrics.Pause();
  } else {
    _entries.Resume();
    _metrics.Resume();
  }
}

void BatchedLogService::QueueLoaded() {
  // These entries skip Store because they are still stored from before. If loading has failed,
  // nothing is queued; the reset below makes this happen once in either case.
  if (_loading->IsDone()) _entries.Add(_loading->Result());
  _loading.reset();
}

void BatchedLogService::Store(LogEntry& entry) {
  // While the service holds back, entries go to the queue storage if there is one, otherwise to
  // the log storage. With no storage at all, no lack of room is reported.
  const auto& storage = _service->HoldsBack() && _stores.Queue ? _stores.Queue : _stores.Log;
  StoredLog::Store(entry, storage);
  if (storage && entry.Place == Common::JobStorage::Nowhere) _no_room.Call(entry);
}

Task<LogResult> BatchedLogService::Log(LogEntry entry) {
  Core::ErrorHandling::MultiPreconditions checks;
  checks.False(IsDisposed(), "disposed");
  checks.NotNullOrEmpty(entry.Level, "!string.IsNullOrEmpty(level)");
  checks.False(entry.Entry.IsEmpty(), "entry.Count > 0");
  if (!checks.IsSuccessful()) return Task<LogResult>::Done(Fail(checks.ErrorMessage()));
  // Comes before Add, which takes the entry over: the queued entry has to be the one that Store
  // has worked on.
  Store(entry);
  _entries.Add(std::move(entry));
  return Task<LogResult>::Done(LogResult::Success());
}

Task<LogBatchResult> BatchedLogService::Log(std::vector<LogEntry> entries, JsonObject modifiers) {
  if (IsDisposed()) return Task<LogBatchResult>::Done(Fail("disposed"));
  if (!modifiers.IsEmpty()) MergeModifiers(_modifiers, modifiers);
  for (auto& entry : entries) Store(entry);
  const std::size_t count = entries.size();
  _entries.Add(std::move(entries));
  return Accepted(count);
}

// With {a: 1, b: 2} as older and {b: 3} as newer, the result is {a: 1, b: 3}. `newer` may be
// `_modifiers` itself, which is why the merging happens in the copy and `_modifiers` is replaced
// only afterwards.
void BatchedLogService::MergeModifiers(JsonObject older, const JsonObject& newer) {
  for (const auto& [key, value] : newer) older[key] = value;
  if (!older.IsEmpty()) SetModifiers(std::move(older));
}

void BatchedLogService::SetModifiers(JsonObject modifiers) {
  if (modifiers == _modifiers) return;
  _modifiers = std::move(modifiers);
  if (!_stores.Preferences) return;
  _stores.Preferences->SetString(BatchModifiersPreferencesKey, Json::Serialize(_modifiers));
  _stores.Preferences->Save();
}

Task<LogResult> BatchedLogService::LogPerformance(PerformanceMetric metric) {
  if (IsDisposed()) return Task<LogResult>::Done(Fail("disposed"));
  _metrics.Add(std::move(metric));
  return Task<LogResult>::Done(LogResult::Success());
}

Task<LogBatchResult> BatchedLogService::LogPerformance(std::vector<PerformanceMetric> metrics) {
  if (IsDisposed()) return Task<LogBatchResult>::Done(Fail("disposed"));
  const std::size_t count = metrics.size();
  _metrics.Add(std::move(metrics));
  return Accepted(count);
}

void BatchedLogService::SendEntries(Jobs<LogEntry> entries, Callback<LogEntry> end) {
  // Leaves before the storages and modifiers are touched, so the later attempt starts with both
  // unchanged. It doesn't use up a retry.
  if (_service->HoldsBack()) return end(BatchRetryType::UncountedRetry);
  for (const auto& storage : {_stores.Log, _stores.Queue}) {
    if (storage) storage->BeginBatch();
  }
  const JsonObject modifiers = _modifiers;
  // The batch has its own copy now. Modifiers that are logged while it is on its way are gathered
  // for the next one.
  if (!modifiers.IsEmpty()) SetModifiers({});
  // Captures copies and not `this`. Modifiers of a failed batch go back through the copy of
  // `_failed`, and before `end` tells the batcher, so that the retry picks them up again.
  const auto finish = [=, failed = _failed](const Task<LogBatchResult>& sent) {
    StoredLog::RemoveArrived(entries, sent);
    const BatchRetryType retry = RetryAfter(sent);
    if (retry != BatchRetryType::None) failed.Call(modifiers);
    end(retry);
  };
  _service->Log(entries, modifiers).Then(finish);
}

void BatchedLogService::SendMetrics(Jobs<PerformanceMetric> metrics,
                                    Callback<PerformanceMetric> end) {
  if (_service->HoldsBack()) return end(BatchRetryType::UncountedRetry);
  _service->LogPerformance(std::move(metrics)).Then([end](const Task<LogBatchResult>& sent) {
    end(RetryAfter(sent));
  });
}

void BatchedLogService::Flush() {
  if (IsDisposed()) return;
  // While the service holds back, the send callbacks still turn these batches away, to be tried
  // again later.
  _entries.SendBatchImmediately();
  _metrics.SendBatchImmediately();
}

void BatchedLogService::PauseBatchers() {
  _is_paused = true;
  // Applies the pause at once instead of at the next heartbeat.
  Beat();
}

void BatchedLogService::ResumeBatchers() {
  // Once disposed, the service stays paused.
  _is_paused = IsDisposed();
  Beat();
}

void BatchedLogService::Dispose() {
  // Comes first, so that new calls are refused and ResumeBatchers can no longer start the
  // batchers.
  LogServiceBase::Dispose();
  PauseBatchers();
  _beats.End();
  _service->Dispose();
}

Engine::Handle BatchedLogService::OnCallDropped(
    std::function<void(const LogEntryDroppedEventArgs&)> listener) {
  // Listens to the entries only: metrics that are given up aren't reported here.
  return _entries.OnJobDropped(
      [listener = std::move(listener)](const auto& dropped) { listener(ToDroppedEntry(dropped)); });
}

}  // namespace Qorvel::Qdk::Services::Log
