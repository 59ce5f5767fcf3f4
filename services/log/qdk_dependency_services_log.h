#pragma once

#include <filesystem>
#include <string>

#include "core/dispatchers/batcher_settings.h"
#include "core/logging/log_appender.h"
#include "services/qdk_dependency_services_common.h"

namespace Qorvel::Qdk::Services::Log {

/// Which log lines are sent, and how.
struct LogSettings {
  bool SplunkLoggingEnabled = true;
  /// A regular expression over the names of the loggers.
  std::string SplunkLoggingMatchPattern = ".*";
  Core::QLogger::LogLevel SplunkLoggingLevel = Core::QLogger::LogLevel::Error;
  /// The share of lines that is sent, from 0 to 1.
  double SplunkLoggingSampleRate = 1;
  /// What waits to be sent is kept here. Without a path, that is where the device keeps its data.
  std::filesystem::path StoragePath;
  /// The version of the engine that the game is made with.
  std::string EngineVersion = "unknown";
  Core::Util::BatcherSettings LogBatcherSettings{.MaxQueuedJobs = 10000};
  Core::Util::BatcherSettings PerformanceBatcherSettings{.MaxQueuedJobs = 10000};
};

/// Registers the remote log, and sends it the log lines of the packages. This game leaves it out.
struct QdkDependencyServicesLog : Core::Qdk::Dependency<Common::QdkDependencyServicesCommon> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Qdk::Services::Log
