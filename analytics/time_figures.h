#pragma once

#include <array>
#include <cstdint>

namespace Qorvel::Metrics::Analytics {

/// Whether this can be a duration. Check it before you count it: a faulty clock may give other
/// numbers.
inline bool IsTime(double milliseconds) {
  constexpr double Day = 24 * 60 * 60 * 1000;
  return milliseconds >= 0 && milliseconds < Day;
}

/// The figures that sum up many times.
struct TimeFigures {
  /// The figures' names for telemetry: the average, what so many percent of the times stay within,
  /// and the longest time.
  static constexpr std::array Names{"average", "p50", "p90", "p95", "p99", "p100"};

  int Count = 0;
  /// In milliseconds, one for each name.
  std::array<std::int64_t, Names.size()> Values{};
};

}  // namespace Qorvel::Metrics::Analytics
