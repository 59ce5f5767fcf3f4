#pragma once

#include <exception>
#include <optional>
#include <string>

#include "engine/runtime/clock.h"

namespace Qorvel::Core::QLogger {

enum class LogLevel { Trace, Debug, Info, Warn, Error };

struct LogMessage {
  LogLevel Level = LogLevel::Trace;
  std::string Name;  // of the logger
  std::string Message;
  std::exception_ptr Exception;
  std::optional<std::string> StackTrace;
  Engine::UtcTime TimeOccurred;
};

/// Where log lines go to.
class AppenderBase {
 public:
  virtual ~AppenderBase() = default;
  virtual void WriteMessage(const LogMessage& message) = 0;
};

/// Stands for the console in rules, but writes nothing: the game writes its console lines itself.
class EngineConsoleAppender final : public AppenderBase {
 public:
  void WriteMessage(const LogMessage&) override {}
};

}  // namespace Qorvel::Core::QLogger
