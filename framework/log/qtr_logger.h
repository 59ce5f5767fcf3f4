#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// The lines above the log in a player's report.
struct ReportDetails {
  std::string UserMessage;
  std::string BuildVersion;
  std::string BuildNumber;
  std::string DeviceName;
  std::string DeviceManufacturer;
  std::string DeviceModel;
  std::string OsVersion;
};

/// The game's log: `QtrLogger::Info("[Lobby] Opened")`. Before `Initialize` and after `Terminate`,
/// calls do nothing. For any thread.
class QtrLogger {
 public:
  /// Starts the log, or continues a running one, with a line for the launch.
  static void Initialize(const LoggerConfig& config);
  static void Terminate();

  static void Debug(std::string_view text) { Log(LogLevel::Debug, text); }
  static void Info(std::string_view text) { Log(LogLevel::Info, text); }
  static void Warn(std::string_view text) { Log(LogLevel::Warn, text); }
  static void Error(std::string_view text) { Log(LogLevel::Error, text); }
  static void Log(const LogMessage& message);

  static Engine::Handle Subscribe(LoggerBase::Listener listener);
  /// Passes the packages' log lines to this log. Null when there is no log.
  static std::shared_ptr<Qorvel::Core::QLogger::AppenderBase> GetQLoggerAppender(LogLevel level);

  static std::optional<std::string> ReadLogs();
  /// The whole log, after a few lines for the support team.
  static std::string GenerateLogsData(const ReportDetails& details);

 private:
  static void Log(LogLevel level, std::string_view text);
};

}  // namespace Qtr::Systems::Logging
