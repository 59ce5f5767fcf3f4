/*
 * Sorts times into buckets that grow by a constant factor, and keeps a count and a sum for them.
 * `Add` fills both; `Take` derives the average and the percentiles from them, then empties them
 * for the next period.
 */
#include "analytics/recorded_times.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;

RecordedTimes::RecordedTimes(const AnalyticsSettings& settings)
    : _limit(settings.MaxRecordedEventTime / 1ms),
      _base(settings.RecordedEventTimePowerBase),
      _times(BucketOf(_limit) + 1),
      _sums(_times.Size()) {}

std::size_t RecordedTimes::BucketOf(double milliseconds) const {
  // With a base of 2, 10 ms has the logarithm 3.3 and goes to bucket 3. Less than 1 ms goes to
  // bucket 0, more than the limit to the last one.
  return static_cast<std::size_t>(std::log(std::clamp(milliseconds, 1.0, _limit)) /
                                  std::log(_base));
}

void RecordedTimes::Add(double milliseconds) {
  _longest = std::max(_longest, milliseconds);
  const std::size_t bucket = BucketOf(milliseconds);
  if (_times.Add(bucket)) {
    for (double& sum : _sums) sum /= 2;
  }
  _sums[bucket] += milliseconds;
}

std::optional<TimeFigures> RecordedTimes::Take() {
  const int count = _times.Total();
  if (count == 0) return {};
  const double sum = std::accumulate(_sums.begin(), _sums.end(), 0.0);
  // Ranks count from 0, so 50 percent of 100 times means the 51st. The mean of its bucket stands
  // for it, cut to whole milliseconds.
  const auto within = [&](int percent) {
    const std::size_t bucket =
        _times.BucketOf(static_cast<int>(std::int64_t{count} * percent / 100));
    return static_cast<std::int64_t>(_sums[bucket] / _times.Count(bucket));
  };
  const std::int64_t longest = std::llround(std::exchange(_longest, 0));
  const TimeFigures figures{count,
                            {static_cast<std::int64_t>(sum / count), within(50), within(90),
                             within(95), within(99), longest}};
  _times.Clear();
  std::ranges::fill(_sums, 0.0);
  return figures;
}

}  // namespace Qorvel::Metrics::Analytics
