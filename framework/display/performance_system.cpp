/*
 * Keeps the frame rate near its target by trading picture quality for speed. The constructor
 * limits the resolution once and starts at the best tier; from then on each frame is counted, each
 * interval of five seconds is judged, and four equal verdicts in a row move one tier. It needs a
 * current screen, display, clock and frame loop.
 */
#include "framework/display/performance_system.h"

#include <algorithm>
#include <array>

#include "core/text/enum_name.h"
#include "engine/device/display.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/pixels/screen.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Performance {

using Engine::Seconds;

namespace {

constexpr float MaxDpi = 320;
constexpr float ScreenMinHeight = 800;

constexpr Seconds CalibrationInterval{5};
// At a target of 60, more than 56.4 frames a second is good and less than 52.8 is poor. The gap
// between them keeps small swings from changing the tier.
constexpr double GoodFpsScale = 0.94;
constexpr double PoorFpsScale = 0.88;
constexpr int TrendLength = 4;

// Sorted from best to worst, and each first number must equal the position, because the quality
// steps compute the next position from it.
constexpr std::array Tiers{
    TierData{0, 60, 1.0f, true, EPerformanceTier::Highest},
    TierData{1, 60, 0.9f, true, EPerformanceTier::High},
    TierData{2, 60, 0.84f, true, EPerformanceTier::MediumHigh},
    TierData{3, 60, 0.8f, false, EPerformanceTier::Medium},
    TierData{4, 60, 0.78f, false, EPerformanceTier::LowMedium},
    TierData{5, 30, 0.75f, false, EPerformanceTier::Low},
    TierData{6, 30, 0.72f, false, EPerformanceTier::Lowest},
};

}  // namespace

PerformanceSystem::PerformanceSystem()
    : _counting(
          Engine::FrameLoop::Current().On(Engine::FramePhase::Update, [this] { CountFrame(); })) {
  LimitResolution();
  ApplyTier(0);
}

std::string_view PerformanceSystem::CurrentTierName() const {
  return Qorvel::Core::EnumName(_tier.Tier);
}

void PerformanceSystem::LimitResolution() {
  auto& screen = Engine::Screen::Current();
  if (screen.Size().y < ScreenMinHeight) return;
  const float dpi = Engine::Display::Current().dpi;
  // With 420 dpi the part is 320 / 420, about 0.76, so 1080 x 2400 becomes 822 x 1828. An unknown
  // dpi of 0 gives 1 and divides by nothing.
  const float part = dpi > MaxDpi ? MaxDpi / dpi : 1;
  _current_dpi = dpi * part;
  screen.SetResolution(part);
}

void PerformanceSystem::CountFrame() {
  // The time and frames counted so far are kept, so after enabling again the interval goes on
  // where it stopped.
  if (!_is_enabled) return;
  _time += Engine::Clock::Current().DeltaTime();
  ++_frames;
  if (_time < CalibrationInterval) return;
  Judge(_frames / _time.count());
  _time = Seconds{0};
  _frames = 0;
}

void PerformanceSystem::Judge(double frame_rate) {
  const bool is_poor = frame_rate < _tier.TargetFrameRate * PoorFpsScale;
  const bool is_good = frame_rate > _tier.TargetFrameRate * GoodFpsScale;
  // A middling rate breaks the row, so both directions start again from nothing.
  if (!is_poor && !is_good) {
    _is_trending_down = false;
    _trend = 0;
  } else if (is_poor != _is_trending_down) {
    _is_trending_down = is_poor;
    _trend = 1;
  } else if (++_trend == TrendLength) {
    // Starts a new row, so the new tier gets four measurements of its own before the next change.
    _trend = 0;
    is_poor ? DecreaseQuality() : IncreaseQuality();
  }
}

void PerformanceSystem::ApplyTier(int index) {
  const int lowest = static_cast<int>(Tiers.size()) - 1;
  // Clamped before the cast, since -1 would become a huge index. At either end the same tier is
  // simply applied again.
  _tier = Tiers[static_cast<std::size_t>(std::clamp(index, 0, lowest))];
  auto& screen = Engine::Screen::Current();
  screen.SetFrameRate(_tier.TargetFrameRate);
  screen.SetRenderScale(_tier.RenderScale);
  Engine::FrameLoop::Current().SetFixedStep(Seconds{1.0 / _tier.TargetFrameRate});
  Systems::Logging::QtrLogger::Info("[PerformanceSystemBase]::ApplyTier " + _tier.ToString());
}

}  // namespace Qtr::Performance
