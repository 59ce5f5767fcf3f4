/*
 * Takes the offset from the system's time zone rules for the given moment, so summer time counts,
 * and writes it as text.
 */
#include "core/values/utc_offset.h"

#include <ctime>

#include "core/text/text.h"

namespace Qorvel::Core {

std::chrono::minutes UtcOffset(Engine::UtcTime time) {
  const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
  std::tm local{};
  localtime_r(&seconds, &local);
  return std::chrono::minutes(local.tm_gmtoff / 60);
}

std::string UtcOffsetText(Engine::UtcTime time) {
  const auto offset = UtcOffset(time);
  const auto distance = std::chrono::abs(offset).count();
  // The sign is written apart, as -30 minutes have 0 whole hours.
  return Format("{0}{1:00}:{2:00}", offset.count() < 0 ? '-' : '+', distance / 60, distance % 60);
}

}  // namespace Qorvel::Core
