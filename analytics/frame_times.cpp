/*
 * Boils frame times down to an average, four percentiles and the longest time. Frames are only
 * counted by millisecond, so memory doesn't grow with their number. Take() works the figures out
 * from the counts and then empties them for the next report.
 */
#include "analytics/frame_times.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Qorvel::Metrics::Analytics {

namespace {

/// Rounds up, unless a frame that was in time for 60, 30 or 15 frames a second would then seem
/// late.
std::size_t BucketOf(double milliseconds) {
  constexpr std::array Budgets{16.666666f, 33.333332f, 66.666664f};
  const double rounded = std::ceil(milliseconds);
  // 16.5 would become 17 and seem to miss 16.67, so it goes to 16; 16.7 really is late and goes to
  // 17.
  const bool is_in_time = std::ranges::any_of(
      Budgets, [&](double budget) { return milliseconds < budget && rounded > budget; });
  return static_cast<std::size_t>(is_in_time ? rounded - 1 : rounded);
}

}  // namespace

void FrameTimes::Add(double milliseconds) {
  _longest = std::max(_longest, milliseconds);
  // The last bucket takes all longer frames: with 250 buckets, 300 ms count as 249. Only
  // `_longest` still knows the 300.
  _frames.Add(std::min(BucketOf(milliseconds), _frames.Size() - 1));
}

std::optional<TimeFigures> FrameTimes::Take() {
  const int count = _frames.Total();
  if (count == 0) return {};
  std::int64_t sum = 0;
  for (std::size_t i = 0; i < _frames.Size(); ++i) {
    sum += static_cast<std::int64_t>(i) * _frames.Count(i);
  }
  const auto within = [&](int percent) {
    // Of 10 frames, 95 percent are 9, so the ninth is looked up, at index 8. A single frame would
    // give 0, hence the minimum of 1.
    const int frames = std::max(1, static_cast<int>(std::int64_t{count} * percent / 100));
    return static_cast<std::int64_t>(_frames.BucketOf(frames - 1));
  };
  const std::int64_t longest = std::llround(std::exchange(_longest, 0));
  const TimeFigures figures{count,
                            {sum / count, within(50), within(90), within(95), within(99), longest}};
  _frames.Clear();
  return figures;
}

}  // namespace Qorvel::Metrics::Analytics
