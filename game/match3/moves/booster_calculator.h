#pragma once

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// Red stones fill the attack booster's meter, blue ones the score booster's, yellow ones the
/// defence booster's.
struct MeterCounts {
  int Red = 0;
  int Blue = 0;
  int Yellow = 0;

  friend MeterCounts operator+(const MeterCounts& a, const MeterCounts& b) {
    return {a.Red + b.Red, a.Blue + b.Blue, a.Yellow + b.Yellow};
  }
  friend MeterCounts operator-(const MeterCounts& a, const MeterCounts& b) {
    return {a.Red - b.Red, a.Blue - b.Blue, a.Yellow - b.Yellow};
  }
};

/// Counts the stones that one player collects for the booster meters. A full meter takes no more.
class BoosterCalculator {
 public:
  explicit BoosterCalculator(MeterCounts sizes) : _sizes(sizes) {}

  void Reset(MeterCounts collected) { _collected = collected; }
  const MeterCounts& Collected() const { return _collected; }

  /// False when the meter of the stone's color is full, or when that color has none.
  bool TryToCollect(EItemType item);

 private:
  MeterCounts _sizes;
  MeterCounts _collected;
};

}  // namespace Glintara::Core::Match3
