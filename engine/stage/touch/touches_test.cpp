/*
 * Feeds changes to Touches, by its own methods or as SDL events, and compares the list of each
 * following frame as text. NextFrame steps the loop once, so whatever is queued between two calls
 * is offered to the same frame.
 */
#include "engine/stage/touch/touches.h"

#include <gtest/gtest.h>
#include <string>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

class TouchesTest : public testing::Test {
 protected:
  /// The touches of the next frame: "Began 10 20, Moved 30 40".
  std::string NextFrame() {
    main.Frame();
    std::string text;
    for (const auto& [id, position, phase] : touches.All()) {
      constexpr const char* Names[] = {"Began", "Moved", "Stationary", "Ended", "Cancelled"};
      text += (text.empty() ? "" : ", ") + std::string(Names[static_cast<int>(phase)]) + " " +
              std::to_string(static_cast<int>(position.x)) + " " +
              std::to_string(static_cast<int>(position.y));
    }
    return text;
  }

  void Read(std::uint32_t type, float x, float y) {
    // Every SDL event begins with its type, so this sets event.type as well, on which
    // Touches::Read switches.
    SDL_Event event{.tfinger = {.type = type, .fingerId = 7, .x = x, .y = y}};
    touches.Read(event);
  }

  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(100, 200);
  Touches touches{main.loop};
  // No test looks at it, but TouchOwners asks it in every frame what lies at the last tap.
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
};

TEST_F(TouchesTest, GoesThroughItsPhases) {
  EXPECT_EQ(NextFrame(), "");
  touches.Begin(0, {10, 20});
  EXPECT_EQ(NextFrame(), "Began 10 20");
  EXPECT_EQ(NextFrame(), "Stationary 10 20");
  touches.Move(0, {20, 20});
  touches.Move(0, {30, 20});
  EXPECT_EQ(NextFrame(), "Moved 30 20");
  touches.Begin(1, {0, 0});
  touches.End(0, {40, 20});
  // Known touches keep their place before new ones, although the beginning was queued first.
  EXPECT_EQ(NextFrame(), "Ended 40 20, Began 0 0");
  touches.CancelAll();
  EXPECT_EQ(NextFrame(), "Cancelled 0 0");
  EXPECT_EQ(NextFrame(), "");
}

TEST_F(TouchesTest, NoTapIsTooShortToBeSeen) {
  for (int tap = 1; tap <= 2; ++tap) {
    touches.Begin(0, {10, 10});
    touches.Move(0, {11, 10});
    touches.End(0, {12, 10});
  }
  EXPECT_EQ(NextFrame(), "Began 10 10");
  // The move to 11 and the end both fall into this frame, and the end overwrites the move. The
  // second tap has to wait until the first is gone.
  EXPECT_EQ(NextFrame(), "Ended 12 10");
  EXPECT_EQ(NextFrame(), "Began 10 10");
  EXPECT_EQ(NextFrame(), "Ended 12 10");
  EXPECT_EQ(NextFrame(), "");
}

TEST_F(TouchesTest, AFingerWhoseEndWentMissingCanTouchAgain) {
  touches.Begin(0, {10, 10});
  touches.Begin(0, {50, 50});
  touches.End(0, {50, 50});
  EXPECT_EQ(NextFrame(), "Began 10 10");
  // The second beginning cancels the stale touch and goes on waiting; it is applied a frame later,
  // once that touch has been removed.
  EXPECT_EQ(NextFrame(), "Cancelled 10 10");
  EXPECT_EQ(NextFrame(), "Began 50 50");
  EXPECT_EQ(NextFrame(), "Ended 50 50");
}

TEST_F(TouchesTest, OneFingerCanBeEnough) {
  touches.SetMultiTouch(false);
  touches.Begin(0, {10, 10});
  touches.Begin(1, {20, 20});
  touches.Move(1, {21, 20});
  // Finger 1 is dropped along with its move, while finger 2 below comes as finger 0 ends and so
  // only waits.
  EXPECT_EQ(NextFrame(), "Began 10 10");
  touches.End(0, {10, 10});
  touches.Begin(2, {30, 30});
  touches.End(2, {30, 30});
  EXPECT_EQ(NextFrame(), "Ended 10 10");
  EXPECT_EQ(NextFrame(), "Began 30 30");
  EXPECT_EQ(NextFrame(), "Ended 30 30");
}

TEST_F(TouchesTest, ReadsWhatTheWindowReports) {
  Read(SDL_FINGERDOWN, 0.1f, 0.25f);
  // 0.1 of 100 is 10, and 1 - 0.25 of 200 is 150.
  EXPECT_EQ(NextFrame(), "Began 10 150");
  Read(SDL_FINGERMOTION, 0.2f, 0.25f);
  EXPECT_EQ(NextFrame(), "Moved 20 150");
  Read(SDL_FINGERUP, 0.2f, 0.5f);
  EXPECT_EQ(NextFrame(), "Ended 20 100");
}

}  // namespace
}  // namespace Engine
