#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "core/logging/log_appender.h"
#include "engine/runtime/shared_listeners.h"
#include "framework/log/logger_config.h"

namespace Qtr::Systems::Logging {

using Qorvel::Core::QLogger::LogLevel;
using Qorvel::Core::QLogger::LogMessage;

/// Formats log lines, shows them on the console and keeps them. For any thread.
class LoggerBase {
 public:
  using Listener = std::function<void(LogLevel, const std::string& line)>;

  explicit LoggerBase(LoggerConfig config) : _config(std::move(config)) {}
  virtual ~LoggerBase() = default;

  /// "20260131 13:05:09.042 | INFO | text"
  void Log(LogLevel level, std::string_view text);
  /// "20260131 13:05:09.042 | INFO | [name]: text", and the exception if there is one.
  void Log(const LogMessage& message) { Say(message.Level, LineOf(message)); }
  static std::string LineOf(const LogMessage& message);

  /// On the console alone: as a warning or an error from these levels on.
  static void PrintToConsole(LogLevel level, std::string text);

  /// Called with every line that is kept, on the thread that logs it.
  Engine::Handle Subscribe(Listener listener) { return _kept.Add(std::move(listener)); }

  /// The lines that were kept.
  virtual std::string GetLogs() = 0;

  /// Writes what is left, and stops the timer.
  virtual void Terminate() {}

 protected:
  /// Keeps a thread from logging while it already is: an error in here would cause the next one,
  /// without end.
  class Busy {
   public:
    Busy() : _was_busy(std::exchange(is_busy, true)) {}
    ~Busy() { is_busy = _was_busy; }

   private:
    const bool _was_busy;
  };

  /// Logs a message that the console has already shown.
  void LogSilently(LogLevel level, std::string_view text);

  const LoggerConfig _config;

 private:
  void Say(LogLevel level, const std::string& line);
  void Keep(LogLevel level, const std::string& line);
  virtual void WriteMessage(const std::string& line) = 0;

  static thread_local bool is_busy;

  Engine::SharedListeners<LogLevel, const std::string&> _kept;
};

}  // namespace Qtr::Systems::Logging
