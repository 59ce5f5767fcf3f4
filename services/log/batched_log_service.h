#pragma once

#include <memory>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "services/log/stored_log.h"

namespace Qorvel::Qdk::Services::Log {

/// Collects entries and metrics and sends them in batches. A batch that fails is sent again, a few
/// times. For the main thread.
class BatchedLogService final : public LogServiceBase {
 public:
  using DroppedEntry = Core::Util::JobDroppedEventArgs<LogEntry>;

  struct Settings {
    Core::Util::BatcherSettings Entries;
    Core::Util::BatcherSettings Metrics;
  };

  /// `storage` is optional. It keeps entries until they have arrived.
  BatchedLogService(std::shared_ptr<LogServiceBase> service,
                    const std::shared_ptr<Core::Util::IHeartBeat>& heart_beat, Settings settings,
                    std::shared_ptr<Common::JobStorage> storage = {});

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

  /// The listener hears of entries that are given up.
  Engine::Handle OnCallDropped(std::function<void(const DroppedEntry&)> listener) {
    return _entries.OnJobDropped(std::move(listener));
  }

 private:
  template <class T>
  using Jobs = typename Core::Util::Batcher<T>::Jobs;
  template <class T>
  using Callback = typename Core::Util::Batcher<T>::Callback;

  void QueueLoaded();
  void SendEntries(Jobs<LogEntry> entries, Callback<LogEntry> end);
  void SendMetrics(Jobs<PerformanceMetric> metrics, Callback<PerformanceMetric> end);

  const std::shared_ptr<LogServiceBase> _service;
  const StoredLog _stored;
  Core::JsonUtil::JsonObject _modifiers;
  Core::Util::Batcher<LogEntry> _entries;
  Core::Util::Batcher<PerformanceMetric> _metrics;
  const Engine::Task<std::vector<LogEntry>> _loading;
  Engine::Handle _beats;  // until everything is loaded
};

}  // namespace Qorvel::Qdk::Services::Log
