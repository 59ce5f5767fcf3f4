#pragma once

#include <string>

namespace Qtr::Performance {

enum class EPerformanceTier { Lowest, Low, LowMedium, Medium, MediumHigh, High, Highest };

/// The graphics settings for one class of devices.
struct TierData {
  int TierIndex = 0;
  int TargetFrameRate = 60;
  float RenderScale = 1;
  bool AllowShadows = true;
  EPerformanceTier Tier = EPerformanceTier::Highest;

  std::string ToString() const;
};

}  // namespace Qtr::Performance
