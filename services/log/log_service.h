#pragma once

#include <memory>
#include <string>
#include <vector>

#include "services/log/log_service_base.h"
#include "services/log/stored_log.h"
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

 private:
  // Fail when too many are held back already.
  LogBatchResult HoldBack(const std::vector<LogEntry>& entries);
  LogBatchResult HoldBack(const std::vector<PerformanceMetric>& metrics);
  void SendHeldBack();

  std::string EntryPath(const std::string& end) const;
  std::string MetricPath(const std::string& end) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const StoredLog _stored;
  std::vector<LogEntry> _entries;
  std::vector<PerformanceMetric> _metrics;
  const Engine::Handle _on_ready;
};

}  // namespace Qorvel::Qdk::Services::Log
