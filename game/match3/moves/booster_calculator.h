#pragma once

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// The stones in the meter of each booster.
struct MeterCounts {
  int Attack = 0;
  int Score = 0;
  int Defence = 0;

  friend MeterCounts operator+(const MeterCounts& a, const MeterCounts& b) {
    return {a.Attack + b.Attack, a.Score + b.Score, a.Defence + b.Defence};
  }
  friend MeterCounts operator-(const MeterCounts& a, const MeterCounts& b) {
    return {a.Attack - b.Attack, a.Score - b.Score, a.Defence - b.Defence};
  }
};

/// The meter that a stone of this colour fills; null if there is none.
int MeterCounts::* MeterOf(EItemType stone);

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
