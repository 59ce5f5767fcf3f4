#pragma once

#include <optional>
#include <vector>

#include "analytics/analytics_settings.h"
#include "analytics/histogram.h"
#include "analytics/time_figures.h"

namespace Qorvel::Metrics::Analytics {

/// How long something took, from a millisecond on. The longer it takes, the fewer times are told
/// apart.
class RecordedTimes {
 public:
  explicit RecordedTimes(const AnalyticsSettings& settings);

  void Add(double milliseconds);
  /// The figures of all times since the last call. None when there weren't any.
  std::optional<TimeFigures> Take();

 private:
  std::size_t BucketOf(double milliseconds) const;

  const double _limit;  // in milliseconds
  const double _base;
  Histogram _times;
  std::vector<double> _sums;  // of the times in each bucket
  double _longest = 0;
};

}  // namespace Qorvel::Metrics::Analytics
