/*
 * Checks the order in which `Affine` applies its steps, how two of them combine, and that
 * `Inverse` leads back.
 */
#include "engine/stage/geometry/geometry.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

void ExpectNear(Vector2 actual, Vector2 expected) {
  EXPECT_NEAR(actual.x, expected.x, 1e-4);
  EXPECT_NEAR(actual.y, expected.y, 1e-4);
}

TEST(Affine, ScalesThenTurnsThenMoves) {
  // (1, 1) is scaled to (2, 3), turned to (-3, 2) and moved to (7, 22); another order would end
  // elsewhere.
  ExpectNear(Affine::Make({10, 20}, 90, {2, 3}) * Vector2{1, 1}, {7, 22});
}

TEST(Affine, CombinesFromTheInsideOutAndBack) {
  const auto parent = Affine::Make({5, -2}, 30, {2, 2});
  const auto child = Affine::Make({1, 4}, -75, {0.5f, 3});
  const Vector2 point{3, 7};
  ExpectNear(parent * child * point, parent * (child * point));
  // `Inverse` needs an area other than 0; here it is 4 × 1.5 = 6.
  ExpectNear((parent * child).Inverse() * (parent * child * point), point);
}

}  // namespace
}  // namespace Engine
