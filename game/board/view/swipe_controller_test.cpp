#include "game/board/view/swipe_controller.h"

#include <gtest/gtest.h>
#include <optional>
#include <vector>

namespace Glintara::Views::Game {
namespace {

using Engine::Vector2;

constexpr int Tile = 19;  // with neighbours on all sides

/// The tile to which a finger swipes on its way; -1 when it makes no swipe.
int SwipeAlong(int tile, const std::vector<Vector2>& way) {
  SwipeController finger;
  finger.Begin({}, tile);
  int end = -1;
  for (const Vector2 place : way) {
    if (const auto swipe = finger.Move(place)) {
      EXPECT_EQ(swipe->StartTileIndex, tile);
      EXPECT_EQ(end, -1) << "a second swipe";
      end = swipe->EndTileIndex;
    }
  }
  return end;
}

TEST(SwipeController, LeadsToTheNeighbourThatTheFingerGoesTo) {
  struct Case {
    const char* what;
    std::vector<Vector2> way;
    int end;
  };
  for (const auto& [what, way, end] : std::vector<Case>{
           {"right", {{40.3f, 0}}, Tile + 1},
           {"left, a little upwards", {{-41, 20}}, Tile - 1},
           {"up", {{3, 41}}, Tile + 8},
           {"down, slowly", {{0, -20}, {0, -40}, {0, -60}, {0, -120}}, Tile - 8},
           {"not far enough", {{40.2f, 0}}, -1},
           {"neither across nor upright", {{50, 50}}, -1},
           {"there and back", {{60, 0}, {0, 0}, {-60, 0}}, Tile + 1},
       }) {
    EXPECT_EQ(SwipeAlong(Tile, way), end) << what;
  }
}

TEST(SwipeController, NeverLeavesTheBoard) {
  EXPECT_EQ(SwipeAlong(7, {{50, 0}}), -1);
  EXPECT_EQ(SwipeAlong(8, {{-50, 0}}), -1);
  EXPECT_EQ(SwipeAlong(-1, {{50, 0}}), -1);
  // A swipe off the board doesn't count, but the finger may still swipe to another side.
  EXPECT_EQ(SwipeAlong(60, {{0, 50}, {0, 5}}), 52);
}

TEST(SwipeController, TapsWhereTheFingerStaysOrComesBack) {
  SwipeController finger;
  finger.Begin({}, Tile);
  EXPECT_TRUE(finger.End({40.2f, 0}));
  EXPECT_FALSE(finger.End({}));  // the touch has ended already

  finger.Begin({}, Tile);
  EXPECT_TRUE(finger.Move({100, 0}));
  EXPECT_TRUE(finger.End({10, 0}));

  finger.Begin({}, Tile);
  EXPECT_FALSE(finger.End({40.3f, 0}));
}

}  // namespace
}  // namespace Glintara::Views::Game
