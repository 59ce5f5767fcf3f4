#pragma once

#include <cstddef>
#include <optional>

#include "analytics/analytics_settings.h"
#include "analytics/histogram.h"
#include "analytics/time_figures.h"

namespace Qorvel::Metrics::Analytics {

/// How long frames took, to the millisecond.
class FrameTimes {
 public:
  explicit FrameTimes(const AnalyticsSettings& settings)
      : _frames(static_cast<std::size_t>(settings.MaxFrameTimeStored)) {}

  void Add(double milliseconds);
  /// The figures of all frames since the last call. None when there weren't any.
  std::optional<TimeFigures> Take();

 private:
  Histogram _frames;
  double _longest = 0;
};

}  // namespace Qorvel::Metrics::Analytics
