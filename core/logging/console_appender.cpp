#include "core/logging/console_appender.h"

#include <cstdio>
#include <string>

#include "core/text/text.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core::QLogger {

void ConsoleAppender::WriteMessage(const LogMessage& message) {
  std::string line = Format("{0} {1} [{2}] {3}\n", message.TimeOccurred, message.Level,
                            message.Name, message.Message);
  if (message.Exception) line += Engine::ExceptionText(message.Exception) + '\n';
  if (message.StackTrace) line += *message.StackTrace + '\n';
  std::fwrite(line.data(), 1, line.size(), stdout);
}

}  // namespace Qorvel::Core::QLogger
