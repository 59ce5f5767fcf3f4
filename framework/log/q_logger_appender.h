#pragma once

#include <memory>

#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// Writes log lines of the core library's packages to the game's log, from a certain level on.
/// Lines below it, or without a game's log, are only shown on the console.
class QLoggerAppender final : public Qorvel::Core::QLogger::AppenderBase {
 public:
  QLoggerAppender(std::weak_ptr<LoggerBase> logger, LogLevel level)
      : _logger(std::move(logger)), _level(level) {}

  void WriteMessage(const LogMessage& message) override {
    const auto logger = _logger.lock();
    if (logger && message.Level >= _level) {
      logger->Log(message);
    } else {
      LoggerBase::PrintToConsole(message.Level, LoggerBase::LineOf(message));
    }
  }

 private:
  const std::weak_ptr<LoggerBase> _logger;
  const LogLevel _level;
};

}  // namespace Qtr::Systems::Logging
