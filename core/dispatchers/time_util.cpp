/*
 * Converts between clock times and Unix timestamps, in seconds or milliseconds. The calls for the
 * current time read the engine's clock and pass through the same conversions as any other date. On
 * the way back, seconds become milliseconds first, so one function holds the limits for both.
 */
#include "core/dispatchers/time_util.h"

#include <limits>

#include "core/results/preconditions.h"

namespace Qorvel::Core::Util::TimeUtil {

using ErrorHandling::Preconditions;

using DoubleMilliseconds = std::chrono::duration<double, std::milli>;
using Engine::Seconds;
using Engine::UtcTime;

/// What 64 bits hold in steps of 100 nanoseconds.
constexpr DoubleMilliseconds LongestTimeSpan{std::numeric_limits<std::int64_t>::max() / 1e4};

UtcTime CurrentDateTime() {
  return Engine::Clock::Current().UtcNow();
}

float CurrentTime() {
  // Set by the first call, which therefore returns about 0. The float gets coarser as it grows:
  // from 65,536 seconds, some 18 hours, neighbouring values are 1/128 second apart.
  static const UtcTime start = CurrentDateTime();
  return Seconds{CurrentDateTime() - start}.count();
}

std::int64_t CurrentTimestamp() {
  return DateTimeToTimestamp(CurrentDateTime());
}

double CurrentTimestampDouble() {
  return DateTimeToTimestampDouble(CurrentDateTime());
}

std::int64_t DateTimeToTimestamp(UtcTime date) {
  return std::chrono::duration_cast<std::chrono::seconds>(date - Epoch).count();
}

double DateTimeToTimestampDouble(UtcTime date) {
  return Seconds{date - Epoch}.count();
}

double DateTimeToMillisecondsTimestamp(UtcTime date) {
  return DoubleMilliseconds{date - Epoch}.count();
}

UtcTime TimestampToDateTime(double seconds) {
  return MillisecondsTimestampToDateTime(seconds * 1000);
}

UtcTime MillisecondsTimestampToDateTime(double milliseconds) {
  const DoubleMilliseconds since_epoch{milliseconds};
  // Not a number fails this comparison too, and so ends up as the earliest date.
  if (!Preconditions::True(since_epoch > EarliestDate - Epoch, "timestamp min ms")) {
    return EarliestDate;
  }
  // Both limits come before the cast, which is undefined for a double that doesn't fit into the
  // integer ticks.
  if (!Preconditions::True(since_epoch < LongestTimeSpan, "timestamp max ms") ||
      !Preconditions::True(since_epoch < LatestDate - Epoch, "timestamp max ticks")) {
    return LatestDate;
  }
  return Epoch + std::chrono::duration_cast<UtcTime::duration>(since_epoch);
}

}  // namespace Qorvel::Core::Util::TimeUtil
