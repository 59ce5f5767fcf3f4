#pragma once

#include <memory>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "services/batched_job_storage.h"
#include "services/log/log_service_base.h"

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
                    std::shared_ptr<Common::IBatchedJobStorage<LogEntry>> storage = {});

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

  void Store(const LogEntry& entry);
  void SendEntries(Jobs<LogEntry> entries, Callback<LogEntry> end);
  void SendMetrics(Jobs<PerformanceMetric> metrics, Callback<PerformanceMetric> end);

  const std::shared_ptr<LogServiceBase> _service;
  const std::shared_ptr<Common::IBatchedJobStorage<LogEntry>> _storage;
  Core::JsonUtil::JsonObject _modifiers;
  Core::Util::Batcher<LogEntry> _entries;
  Core::Util::Batcher<PerformanceMetric> _metrics;
  Engine::Handle _on_loaded;
};

}  // namespace Qorvel::Qdk::Services::Log
