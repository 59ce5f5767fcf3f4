/*
 * Turns messages into dated lines and passes them on: Say reports a line on the console and then
 * keeps it, and Keep calls `_kept` and the subclass's WriteMessage. A flag drops lines that come
 * in while the same thread still handles an earlier one, as they could otherwise call each other
 * without end.
 */
#include "framework/log/logger_base.h"

#include "core/text/text.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"
#include "engine/runtime/plain_text.h"
#include "framework/log/log_time.h"

namespace Qtr::Systems::Logging {

// One for each thread, so that a busy thread doesn't silence the others.
thread_local bool LoggerBase::is_busy = false;

namespace {

/// "20260131 13:05:09.042 | INFO | "
std::string LineBegin(Engine::UtcTime time, LogLevel level) {
  return LogTime(time, "%Y%m%d %H:%M:%S") + " | " +
         Engine::InUpperCase(Qorvel::Core::ToText(level)) + " | ";
}

}  // namespace

void LoggerBase::Log(LogLevel level, std::string_view text) {
  Say(level, LineBegin(Engine::Clock::Current().UtcNow(), level).append(text));
}

void LoggerBase::LogSilently(LogLevel level, std::string_view text) {
  Keep(level, LineBegin(Engine::Clock::Current().UtcNow(), level).append(text));
}

std::string LoggerBase::LineOf(const LogMessage& message) {
  std::string line =
      LineBegin(message.TimeOccurred, message.Level) + '[' + message.Name + "]: " + message.Message;
  if (message.Exception) line += " - with exception: " + Engine::ExceptionText(message.Exception);
  return line;
}

void LoggerBase::PrintToConsole(LogLevel level, std::string text) {
  if (level >= LogLevel::Error) return Engine::Console::Error(std::move(text));
  if (level == LogLevel::Warn) return Engine::Console::Warning(std::move(text));
  Engine::Console::Log(std::move(text));
}

void LoggerBase::Say(LogLevel level, const std::string& line) {
  if (is_busy) return;
  {
    // Ends before Keep, which would drop the line if the flag were still set.
    const Busy busy;
    const auto kind =
        level == LogLevel::Error ? Engine::MessageKind::Error : Engine::MessageKind::Log;
    Engine::Console::Report({kind, line, {}});
  }
  Keep(level, line);
}

void LoggerBase::Keep(LogLevel level, const std::string& line) {
  if (is_busy) return;
  const Busy busy;
  // Debug lines are skipped when both settings are on, and just here: Say has already reported
  // them on the console.
  const bool is_skipped = _config.IsProductionMode && _config.SkipDebugLogsInProduction;
  if (level == LogLevel::Debug && is_skipped) return;
  _kept.Call(level, line);
  WriteMessage(line);
}

}  // namespace Qtr::Systems::Logging
