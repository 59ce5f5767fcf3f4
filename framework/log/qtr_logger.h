#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// What a player's report says above the log.
struct ReportDetails {
  std::string UserMessage;
  std::string BuildVersion;
  std::string BuildNumber;
  std::string DeviceName;
  std::string DeviceManufacturer;
  std::string DeviceModel;
  std::string OsVersion;
};

/// The game's log: `QtrLogger::Info("[Lobby] Opened")`. Without one, between `Terminate` and
/// `Initialize`, nothing happens. For any thread.
class QtrLogger {
 public:
  /// Begins the log, or goes on with the one that is there, with a line for the launch.
  static void Initialize(const LoggerConfig& config);
  static void Terminate();

  static void Debug(std::string_view text) { Log(LogLevel::Debug, text); }
  static void Info(std::string_view text) { Log(LogLevel::Info, text); }
  static void Warn(std::string_view text) { Log(LogLevel::Warn, text); }
  static void Error(std::string_view text) { Log(LogLevel::Error, text); }
  static void Log(const LogMessage& message);

  static Engine::Handle Subscribe(LoggerBase::Listener listener);
  /// For the packages' own log; null without a log.
  static std::shared_ptr<Qorvel::Core::QLogger::AppenderBase> GetQLoggerAppender(LogLevel level);

  static std::optional<std::string> ReadLogs();
  /// The whole log, with what support has to know above it.
  static std::string GenerateLogsData(const ReportDetails& details);

 private:
  static void Log(LogLevel level, std::string_view text);
};

}  // namespace Qtr::Systems::Logging
