#include "framework/log/qtr_logger.h"

#include <mutex>
#include <utility>

#include "core/text/text.h"
#include "framework/log/file_logger.h"
#include "framework/log/memory_logger.h"
#include "framework/log/q_logger_appender.h"

namespace Qtr::Systems::Logging {

namespace {

using SharedLogger = std::shared_ptr<LoggerBase>;

struct Log {
  std::mutex mutex;
  SharedLogger logger;
};

Log& TheLog() {
  static auto& log = *new Log;  // never destroyed: others may log while the program ends
  return log;
}

/// Keeps the logger alive while it is used, even if another thread ends the log.
SharedLogger Current() {
  const std::scoped_lock lock(TheLog().mutex);
  return TheLog().logger;
}

/// Returns the previous one.
SharedLogger SetCurrent(SharedLogger logger) {
  const std::scoped_lock lock(TheLog().mutex);
  return std::exchange(TheLog().logger, std::move(logger));
}

}  // namespace

void QtrLogger::Initialize(const LoggerConfig& config) {
  if (!Current()) {
    if (config.Path.empty()) {
      SetCurrent(std::make_shared<MemoryLogger>(config));
    } else {
      SetCurrent(std::make_shared<FileLogger>(config));
    }
  }
  Info("********* APP LAUNCH *********");
}

void QtrLogger::Terminate() {
  // Another thread may still hold the logger, but its lines have to be written now.
  if (const auto logger = SetCurrent(nullptr)) logger->Terminate();
}

void QtrLogger::Log(LogLevel level, std::string_view text) {
  if (const auto logger = Current()) logger->Log(level, text);
}

void QtrLogger::Log(const LogMessage& message) {
  if (const auto logger = Current()) logger->Log(message);
}

Engine::Handle QtrLogger::Subscribe(LoggerBase::Listener listener) {
  const auto logger = Current();
  return logger ? logger->Subscribe(std::move(listener)) : Engine::Handle();
}

std::shared_ptr<Qorvel::Core::QLogger::AppenderBase> QtrLogger::GetQLoggerAppender(LogLevel level) {
  const auto logger = Current();
  return logger ? std::make_shared<QLoggerAppender>(logger, level) : nullptr;
}

std::optional<std::string> QtrLogger::ReadLogs() {
  const auto logger = Current();
  return logger ? std::optional(logger->GetLogs()) : std::nullopt;
}

std::string QtrLogger::GenerateLogsData(const ReportDetails& details) {
  const auto& [message, version, number, name, manufacturer, model, system] = details;
  return Qorvel::Core::Format(
      "\n\nDevice Name: {0} - {1} - {2}\nSystem Version: {3}\nApp Version: v{4}({5})\n{6}\n\n\n{7}",
      name, manufacturer, model, system, version, number, message, ReadLogs());
}

}  // namespace Qtr::Systems::Logging
