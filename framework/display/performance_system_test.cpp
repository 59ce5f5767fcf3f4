/*
 * Drives the performance system with a simulated clock, so that exact frame rates can be played
 * and the tier read afterwards. The tests cover the first resolution, the swing between tiers, the
 * row of four measurements and what a tier sets on the screen and the loop.
 */
#include "framework/display/performance_system.h"

#include <gmock/gmock.h>
#include <string_view>
#include <vector>

#include "engine/device/display.h"
#include "engine/stage/pixels/screen.h"
#include "framework/log/qtr_logger.h"
#include "testing/stepped_loop.h"

namespace Qtr::Performance {
namespace {

using namespace std::chrono_literals;
using Engine::Screen;
using Engine::Seconds;
using Engine::Vector2;
using testing::ElementsAre;
using testing::HasSubstr;

class PerformanceSystemTest : public testing::Test {
 protected:
  void Run(Seconds time, double frame_rate) {
    // The millisecond of tolerance keeps rounding in the summed frame times from adding one frame
    // too many.
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end - 1ms;) {
      main.Frame(Seconds{1 / frame_rate});
    }
  }

  Testing::SteppedLoop main;
};

TEST_F(PerformanceSystemTest, ADenseScreenGetsFewerPixels) {
  struct Case {
    int width, height;
    float dpi;
    Vector2 resolution;
    float current_dpi;
  };
  // In order: a dense screen is reduced to 320 dpi, one of 280 dpi keeps its pixels, one lower
  // than 800 pixels is left alone and reports 0, and an unknown dpi changes nothing.
  for (const auto& [width, height, dpi, resolution, current_dpi] :
       {Case{1080, 2400, 420, {822, 1828}, 320}, Case{720, 1600, 280, {720, 1600}, 280},
        Case{1080, 780, 420, {1080, 780}, 0}, Case{1080, 1920, 0, {1080, 1920}, 0}}) {
    Screen screen = Screen::InMemory(width, height);
    Engine::Display::Current() = {.dpi = dpi};
    // The system lives just for this line; the resolution it set stays with the screen and is
    // checked next.
    EXPECT_FLOAT_EQ(PerformanceSystem().CurrentDpi(), current_dpi);
    EXPECT_EQ(screen.Size(), resolution);
  }
  // The display is shared by the whole program, so the next test must not inherit this dpi.
  Engine::Display::Current() = {};
}

TEST_F(PerformanceSystemTest, FiftyFramesASecondSwingAroundTheLowTiers) {
  const Screen screen = Screen::InMemory(270, 480);
  PerformanceSystem system;
  std::vector<std::string_view> tiers;
  for (int i = 0; i < 8; ++i) {
    // Twenty seconds are four measurements, just enough for one change of tier.
    Run(20s, 50);
    tiers.push_back(system.CurrentTierName());
  }
  // Fifty frames are poor for a target of 60, where the limit is 52.8, so the tier falls five
  // times. Low aims at 30, for which 50 is good, so it rises to LowMedium and the two alternate.
  EXPECT_THAT(tiers, ElementsAre("High", "MediumHigh", "Medium", "LowMedium", "Low", "LowMedium",
                                 "Low", "LowMedium"));
}

TEST_F(PerformanceSystemTest, ATierChangesAfterFourMeasurementsInARow) {
  const Screen screen = Screen::InMemory(270, 480);
  PerformanceSystem system;
  const auto tier_after = [&](std::initializer_list<double> frame_rates) {
    for (const double frame_rate : frame_rates) Run(5s, frame_rate);
    Run(50ms, 60);  // intervals end with a whole frame, a little late
    return system.CurrentTierName();
  };
  // No four poor measurements follow each other: 60 is good and turns the trend, and 55 lies
  // between the limits and clears it. Three poor ones remain in the row at the end.
  EXPECT_EQ(tier_after({40, 40, 40, 60, 40, 40, 40, 55, 40, 40, 40}), "Highest");
  system.Disable();
  EXPECT_EQ(tier_after({40, 40, 40, 40}), "Highest");
  system.Enable();
  // One more poor measurement completes the row of three from before, which shows that disabling
  // keeps the trend.
  EXPECT_EQ(tier_after({40}), "High");
  EXPECT_EQ(tier_after({60, 60, 60, 60}), "Highest");
}

TEST_F(PerformanceSystemTest, ATierSetsThePaceAndTheQuality) {
  Systems::Logging::QtrLogger::Initialize({});
  const Screen screen = Screen::InMemory(270, 480);
  PerformanceSystem system;
  // More steps than there are tiers, so the last ones run against the lower end.
  for (int i = 0; i < 10; ++i) system.DecreaseQuality();
  EXPECT_EQ(system.CurrentTierName(), "Lowest");
  EXPECT_EQ(screen.FrameRate(), 30);
  EXPECT_EQ(main.loop.FixedStep(), Seconds{1.0 / 30});
  // The third tier was passed on the way down, and each applied tier leaves its line in the log.
  EXPECT_THAT(
      Systems::Logging::QtrLogger::ReadLogs().value(),
      HasSubstr("ApplyTier Idx: 2, Tier: MediumHigh, FPS: 60, RenderScale: 0.84, Shadows: True\n"));
  for (int i = 0; i < 10; ++i) system.IncreaseQuality();
  EXPECT_EQ(system.CurrentTierName(), "Highest");
  Systems::Logging::QtrLogger::Terminate();
}

}  // namespace
}  // namespace Qtr::Performance
