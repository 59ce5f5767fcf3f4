#pragma once

#include <memory>

#include "engine/runtime/console.h"
#include "framework/log/logger_base.h"

namespace Qtr::Systems::Logging {

/// Takes what the core library's packages log into the game's log, from one level on and as long as
/// there is that log; what is below is only shown on the console.
class QLoggerAppender final : public Qorvel::Core::QLogger::AppenderBase {
 public:
  QLoggerAppender(std::weak_ptr<LoggerBase> logger, LogLevel level)
      : _logger(std::move(logger)), _level(level) {}

  void WriteMessage(const LogMessage& message) override {
    if (message.Level < _level) {
      Engine::Console::Log(LoggerBase::LineOf(message));
    } else if (const auto logger = _logger.lock()) {
      logger->Log(message);
    }
  }

 private:
  const std::weak_ptr<LoggerBase> _logger;
  const LogLevel _level;
};

}  // namespace Qtr::Systems::Logging
