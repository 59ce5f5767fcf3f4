#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/json/json_value.h"
#include "core/results/result.h"
#include "engine/runtime/shared_listeners.h"
#include "engine/runtime/task.h"
#include "services/job_storage.h"

namespace Qorvel::Qdk::Services::Log {

struct LogEntry {
  /// "error", "info" and so on.
  std::string Level;
  Core::JsonUtil::JsonObject Entry;

  // Where the entry is stored until it has arrived, if anywhere.

  std::shared_ptr<Common::JobStorage> Storage{};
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

/// A call that is about to be sent.
template <class TResult>
struct LogEventArgs {
  Engine::Task<TResult> LogTask;  // ends with the result of the call
  /// "LogService.Log(entries)"
  std::string MethodName;
};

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

  /// Whether everything has to wait until a player is signed in.
  virtual bool HoldsBack() const { return false; }

  /// From now on nothing is sent, and every call is refused.
  virtual void Dispose() { _is_disposed = true; }
  bool IsDisposed() const { return _is_disposed; }

  // The listeners hear of each call before it is sent.

  Engine::Handle OnBeginLog(std::function<void(const LogEventArgs<LogResult>&)> listener) {
    return _begin_log.Add(std::move(listener));
  }
  Engine::Handle OnBeginLogBatch(
      std::function<void(const LogEventArgs<LogBatchResult>&)> listener) {
    return _begin_log_batch.Add(std::move(listener));
  }

 protected:
  void RaiseBegin(const LogEventArgs<LogResult>& call) const { _begin_log.Call(call); }
  void RaiseBegin(const LogEventArgs<LogBatchResult>& call) const { _begin_log_batch.Call(call); }

 private:
  bool _is_disposed = false;
  Engine::SharedListeners<const LogEventArgs<LogResult>&> _begin_log;
  Engine::SharedListeners<const LogEventArgs<LogBatchResult>&> _begin_log_batch;
};

}  // namespace Qorvel::Qdk::Services::Log
