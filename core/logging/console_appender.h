#pragma once

#include "core/logging/log_appender.h"

namespace Qorvel::Core::QLogger {

/// Writes to the standard output, for tools and servers. In a game nobody sees that:
/// `Config::RegisterAppender` takes the engine's console in its place.
class ConsoleAppender final : public AppenderBase {
 public:
  void WriteMessage(const LogMessage& message) override;
};

}  // namespace Qorvel::Core::QLogger
