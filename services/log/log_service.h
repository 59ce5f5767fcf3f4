#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "services/log/log_service_base.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Log {

/// Sends entries and metrics at once. While nobody is signed in, it holds some of them back. For
/// the main thread.
class LogService final : public LogServiceBase {
 public:
  /// `storage` is optional. It keeps the entries that are held back.
  LogService(std::shared_ptr<Common::ServiceClient> client,
             std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
             std::shared_ptr<Common::JobStorage> storage = {});

  Engine::Task<LogResult> Log(LogEntry entry) override;
  Engine::Task<LogBatchResult> Log(std::vector<LogEntry> entries,
                                   Core::JsonUtil::JsonObject modifiers) override;
  Engine::Task<LogResult> LogPerformance(PerformanceMetric metric) override;
  Engine::Task<LogBatchResult> LogPerformance(std::vector<PerformanceMetric> metrics) override;

  bool HoldsBack() const override { return !_are_queues_disabled && !_client->HasUserAuth(); }
  /// Sends at once, even while nobody is signed in.
  void SetQueuesDisabled(bool are_disabled) { _are_queues_disabled = are_disabled; }
  void Dispose() override;

  /// The listener hears what became of the entries, and of the metrics, that were held back.
  Engine::Handle OnQueuedLogResultsReceived(std::function<void(const LogBatchResult&)> listener) {
    return _queued_results.Add(std::move(listener));
  }

 private:
  // Fail when too many are held back already.
  LogBatchResult HoldBack(const std::vector<LogEntry>& entries);
  LogBatchResult HoldBack(const std::vector<PerformanceMetric>& metrics);
  void SendHeldBack();

  template <class TResult>
  using Sender = Engine::Task<TResult>(std::shared_ptr<Common::ServiceClient> client,
                                       Common::ServiceRequest request);
  /// Tells the listeners, then sends the request.
  template <class TResult>
  Engine::Task<TResult> Send(Sender<TResult>* send, const char* method,
                             Common::ServiceRequest request);

  std::string EntryPath(const std::string& end) const;
  std::string MetricPath(const std::string& end) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<Common::JobStorage> _storage;
  bool _are_queues_disabled = false;
  std::vector<LogEntry> _entries;
  std::vector<PerformanceMetric> _metrics;
  Engine::SharedListeners<const LogBatchResult&> _queued_results;
  Engine::Handle _on_ready;
};

}  // namespace Qorvel::Qdk::Services::Log
