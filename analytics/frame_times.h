#pragma once

#include <cstddef>
#include <optional>

#include "analytics/histogram.h"
#include "analytics/time_figures.h"

namespace Qorvel::Metrics::Analytics {

/// How long frames took, to the millisecond.
class FrameTimes {
 public:
  /// So many milliseconds are told apart. What takes longer counts as the last one.
  explicit FrameTimes(std::size_t size = 250) : _frames(size) {}

  void Add(double milliseconds);
  /// The figures of all frames since the last call. None when there weren't any.
  std::optional<TimeFigures> Take();

 private:
  Histogram _frames;
  double _longest = 0;
};

}  // namespace Qorvel::Metrics::Analytics
