#pragma once

#include <string>
#include <vector>

#include "core/json/json_value.h"
#include "core/results/result.h"
#include "engine/runtime/task.h"
#include "services/job_storage.h"

namespace Qorvel::Qdk::Services::Log {

struct LogEntry {
  /// "error", "info" and so on.
  std::string Level;
  Core::JsonUtil::JsonObject Entry;
  /// Where a storage keeps it.
  int Place = Common::JobStorage::Nowhere;
};

/// Something that was measured.
struct PerformanceMetric {
  std::string Metric;
  Core::JsonUtil::JsonObject Values;
};

/// The error is a text.
using LogResult = Core::Util::Result<std::string>;
/// The results of the single entries, or why all of them failed.
using LogBatchResult = Core::Util::Result<std::vector<LogResult>, std::string>;

/// The remote log, which the maker's developers read.
class LogServiceBase {
 public:
  virtual ~LogServiceBase() = default;

  virtual Engine::Task<LogResult> Log(LogEntry entry) = 0;
  /// `modifiers` belong to all entries.
  virtual Engine::Task<LogBatchResult> Log(std::vector<LogEntry> entries,
                                           Core::JsonUtil::JsonObject modifiers) = 0;
  virtual Engine::Task<LogResult> LogPerformance(PerformanceMetric metric) = 0;
  virtual Engine::Task<LogBatchResult> LogPerformance(std::vector<PerformanceMetric> metrics) = 0;
};

}  // namespace Qorvel::Qdk::Services::Log
