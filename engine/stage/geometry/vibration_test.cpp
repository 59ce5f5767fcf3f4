/*
 * Checks the turning points of a punch by number, and shakes by what must hold for whatever seed
 * they draw: their reach, their differences and the sides they lean to.
 */
#include "engine/stage/geometry/vibration.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace Engine {
namespace {

using namespace std::chrono_literals;

TEST(Vibration, APunchSwingsLowerEachTimeAndComesToRest) {
  // Five swings put a turning point at every 0.2 of the progress. The second is 10 × -0.5 × 3/4 =
  // -3.75, the third 10 × 2/4 = 5.
  const Vibration punch({10, 0}, 1s, PunchStyle{.swings_per_second = 5, .elasticity = 0.5f});
  EXPECT_EQ(punch(0), Vector2());
  EXPECT_FLOAT_EQ(punch(0.2f).x, 10);
  EXPECT_FLOAT_EQ(punch(0.4f).x, -3.75f);
  EXPECT_FLOAT_EQ(punch(0.6f).x, 5);
  EXPECT_EQ(punch(1), Vector2());
}

TEST(Vibration, AShakeKeepsToItsStrengthAndLooksDifferentEachTime) {
  const ShakeStyle style{.swings_per_second = 20, .randomness = 90, .fades_out = false};
  const Vibration shake({10, 0}, 1s, style);
  const Vibration other({10, 0}, 1s, style);
  float farthest = 0;
  float largest_difference = 0;
  for (int i = 0; i <= 100; ++i) {
    const float progress = static_cast<float>(i) / 100;
    // With 20 swings, every fifth sample falls on a turning point. Without fading those lie 10
    // away, and the places between them no farther.
    farthest = std::max(farthest, shake(progress).Length());
    largest_difference = std::max(largest_difference, (shake(progress) - other(progress)).Length());
  }
  EXPECT_NEAR(farthest, 10, 0.01);
  EXPECT_GT(largest_difference, 1);
  EXPECT_EQ(shake(1), Vector2());
}

TEST(Vibration, AShakeLeansToBothSidesOfItsDirection) {
  bool leans_left = false;
  bool leans_right = false;
  for (int i = 0; i < 10; ++i) {
    const Vibration shake({10, 0}, 1s, ShakeStyle{.swings_per_second = 20, .randomness = 40});
    for (int step = 1; step < 20; ++step) {
      const Vector2 place = shake(static_cast<float>(step) / 20);
      // Every other swing goes to the opposite side of rest, which flips both signs and leaves the
      // product alone. As 40 degrees is less than a right angle, the sign of the product tells the
      // side of the lean.
      leans_left |= place.x * place.y > 0;
      leans_right |= place.x * place.y < 0;
    }
  }
  EXPECT_TRUE(leans_left);
  EXPECT_TRUE(leans_right);
}

}  // namespace
}  // namespace Engine
