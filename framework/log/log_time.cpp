#include "framework/log/log_time.h"

#include <array>
#include <cstdio>
#include <ctime>

namespace Qtr::Systems::Logging {

std::string TimeText(Engine::UtcTime time, const char* format) {
  const std::int64_t milliseconds = Engine::UnixMilliseconds(time);
  const std::time_t seconds = milliseconds / 1000;
  std::tm parts{};
  std::array<char, 32> text;
  std::size_t length = std::strftime(text.data(), text.size(), format, gmtime_r(&seconds, &parts));
  length += static_cast<std::size_t>(std::snprintf(text.data() + length, text.size() - length,
                                                   ".%03d", static_cast<int>(milliseconds % 1000)));
  return {text.data(), length};
}

}  // namespace Qtr::Systems::Logging
