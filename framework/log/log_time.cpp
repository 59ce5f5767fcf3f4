/*
 * Appends the milliseconds within the second, padded to three digits, so 42 of them give ".042".
 */
#include "framework/log/log_time.h"

#include "core/text/text.h"

namespace Qtr::Systems::Logging {

std::string LogTime(Engine::UtcTime time, const char* format) {
  return Engine::TimeText(time, format) +
         Qorvel::Core::Format(".{0:000}", Engine::UnixMilliseconds(time) % 1000);
}

}  // namespace Qtr::Systems::Logging
