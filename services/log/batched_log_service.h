#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "core/files/preferences.h"
#include "services/log/log_service_base.h"

namespace Qorvel::Qdk::Services::Log {

enum class LogEntryDroppedCause {
  QueueSizeExceeded,
  MaxRetriesReached,
  Canceled,
  CallsSentMaxFloodControl,
  CallsQueuedMaxFloodControl,
  BatchesSentMaxFloodControl,
  ServiceDisposed
};

struct LogEntryDroppedEventArgs {
  LogEntry DroppedCall;
  LogEntryDroppedCause Cause{};
  std::optional<std::string> CancelReason;
};

/// Collects entries and metrics and sends them in batches. A batch that fails is sent again, a few
/// times. For the main thread.
class BatchedLogService final : public LogServiceBase {
 public:
  static constexpr auto BatchModifiersPreferencesKey = "BatchedLogService_batchModifiers";

  struct Settings {
    Core::Util::BatcherSettings Entries;
    Core::Util::BatcherSettings Metrics;
  };
  /// Where to keep what has to outlive the program. Each of these may be missing.
  struct Stores {
    /// Entries until they have arrived.
    std::shared_ptr<Common::JobStorage> Log;
    /// The same for those that come while nobody is signed in.
    std::shared_ptr<Common::JobStorage> Queue;
    /// The modifiers of the next batch.
    std::shared_ptr<Core::Util::Preferences> Preferences;
  };

  BatchedLogService(std::shared_ptr<LogServiceBase> service,
                    const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat, Settings settings,
                    Stores stores = {});

  // These succeed at once: what happens later is told by `OnCallDropped`.
  Engine::Task<LogResult> Log(LogEntry entry) override;
  /// The modifiers go with the next batch.
  Engine::Task<LogBatchResult> Log(std::vector<LogEntry> entries,
                                   Core::JsonUtil::JsonObject modifiers) override;
  Engine::Task<LogResult> LogPerformance(PerformanceMetric metric) override;
  Engine::Task<LogBatchResult> LogPerformance(std::vector<PerformanceMetric> metrics) override;

  /// Sends what is waiting now.
  void Flush();
  void PauseBatchers();
  void ResumeBatchers();

  /// What is still waiting stays stored.
  void Dispose() override;

  /// The listener hears of entries that are given up.
  Engine::Handle OnCallDropped(std::function<void(const LogEntryDroppedEventArgs&)> listener);
  /// There is no room for this entry in the storage. It is sent all the same, but doesn't outlive
  /// the program.
  Engine::Handle OnInsufficientFileStorage(std::function<void(const LogEntry&)> listener) {
    return _no_room.Add(std::move(listener));
  }

 private:
  template <class T>
  using Jobs = typename Core::Util::Batcher<T>::Jobs;
  template <class T>
  using Callback = typename Core::Util::Batcher<T>::Callback;

  void Store(LogEntry& entry);
  void SetModifiers(Core::JsonUtil::JsonObject modifiers);
  /// Of the same modifier, the newer one counts.
  void MergeModifiers(Core::JsonUtil::JsonObject older, const Core::JsonUtil::JsonObject& newer);
  void Beat();
  void QueueLoaded();
  void SendEntries(Jobs<LogEntry> entries, Callback<LogEntry> end);
  void SendMetrics(Jobs<PerformanceMetric> metrics, Callback<PerformanceMetric> end);

  const std::shared_ptr<LogServiceBase> _service;
  const Stores _stores;
  Core::JsonUtil::JsonObject _modifiers;
  Engine::SharedListeners<const LogEntry&> _no_room;
  Core::Util::Batcher<LogEntry> _entries;
  Core::Util::Batcher<PerformanceMetric> _metrics;
  bool _is_paused = false;
  std::optional<Engine::Task<std::vector<LogEntry>>> _loading;  // until it is queued
  Engine::Handle _beats;
  /// The modifiers of a batch that has failed go with the next one.
  Engine::SharedListeners<const Core::JsonUtil::JsonObject&> _failed;
  const Engine::Handle _keep_modifiers =
      _failed.Add([this](const auto& modifiers) { MergeModifiers(modifiers, _modifiers); });
  const Engine::Handle _begin_log;
  const Engine::Handle _begin_log_batch;
};

/// Flood control cancels entries, and says so in the reason.
LogEntryDroppedEventArgs ToDroppedEntry(const Core::Util::JobDroppedEventArgs<LogEntry>& dropped);

}  // namespace Qorvel::Qdk::Services::Log
