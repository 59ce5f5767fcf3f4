#pragma once

#include <string_view>

#include "engine/runtime/clock.h"
#include "engine/runtime/lifetime.h"
#include "framework/display/tier_data.h"

namespace Qtr::Performance {

/// Adapts the graphics to the device. A screen with many pixels is drawn with fewer from the start.
/// When the frame rate has been poor or good for a while, the quality goes one tier down or up.
class PerformanceSystem {
 public:
  PerformanceSystem();
  PerformanceSystem(const PerformanceSystem&) = delete;
  PerformanceSystem& operator=(const PerformanceSystem&) = delete;

  /// While it is disabled, it measures nothing and the tier stays.
  void Enable() { _is_enabled = true; }
  void Disable() { _is_enabled = false; }

  // From the highest and lowest tier on, the tier stays.
  void IncreaseQuality() { ApplyTier(_tier.TierIndex - 1); }
  void DecreaseQuality() { ApplyTier(_tier.TierIndex + 1); }

  std::string_view CurrentTierName() const;
  /// The dots per inch of the picture; 0 when the screen has few pixels anyway.
  float CurrentDpi() const { return _current_dpi; }

 private:
  void LimitResolution();
  void CountFrame();
  void Judge(double frame_rate);
  void ApplyTier(int index);

  TierData _tier;
  float _current_dpi = 0;

  bool _is_enabled = true;
  // Since the last measurement.
  Engine::Seconds _time{0};
  int _frames = 0;

  // How many measurements in a row were poor, or good.
  bool _is_trending_down = false;
  int _trend = 0;

  const Engine::Handle _counting;
};

}  // namespace Qtr::Performance
