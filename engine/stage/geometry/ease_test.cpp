/*
 * Checks curves at their ends and at three times between, against values worked out beforehand.
 * One parametrized test runs over a table of `Shape` rows, which covers each of the function
 * families and a free curve. A separate test looks at free curves outside their points and without
 * any.
 */
#include "engine/stage/geometry/ease.h"

#include <gtest/gtest.h>
#include <string>

namespace Engine {
namespace {

struct Shape {
  // Becomes part of the test's name, so it may hold only letters, digits and underscores, and must
  // differ from row to row.
  std::string name;
  Ease ease;
  float at_quarter;
  float at_half;
  float at_three_quarters;
};

class EaseTest : public testing::TestWithParam<Shape> {};

TEST_P(EaseTest, HasItsShapeBetweenBothEnds) {
  const auto& [name, ease, at_quarter, at_half, at_three_quarters] = GetParam();
  EXPECT_NEAR(ease(0), 0, 1e-3);
  EXPECT_NEAR(ease(0.25f), at_quarter, 1e-3);
  EXPECT_NEAR(ease(0.5f), at_half, 1e-3);
  EXPECT_NEAR(ease(0.75f), at_three_quarters, 1e-3);
  EXPECT_NEAR(ease(1), 1, 1e-3);
}

// The free curve meets its points at 0.25 and 0.5. At 0.75 it is halfway from 1.2 to 1 with slopes
// of 0.2667 and -0.4, which over a width of 0.5 gives 1.1 + (0.1333 + 0.2) / 8 = 1.1417.
INSTANTIATE_TEST_SUITE_P(
    All, EaseTest,
    testing::Values(Shape{"Linear", Ease::Linear, 0.25f, 0.5f, 0.75f},
                    Shape{"OutSine", Ease::OutSine, 0.3827f, 0.7071f, 0.9239f},
                    Shape{"InQuad", Ease::InQuad, 0.0625f, 0.25f, 0.5625f},
                    Shape{"OutQuad", Ease::OutQuad, 0.4375f, 0.75f, 0.9375f},
                    Shape{"InOutCubic", Ease::InOutCubic, 0.0625f, 0.5f, 0.9375f},
                    Shape{"InExpo", Ease::InExpo, 0.0055f, 0.0313f, 0.1768f},
                    Shape{"OutCirc", Ease::OutCirc, 0.6614f, 0.8660f, 0.9682f},
                    Shape{"InBack", Ease::InBack, -0.0641f, -0.0877f, 0.1826f},
                    Shape{"OutBack", Ease::OutBack, 0.8174f, 1.0877f, 1.0641f},
                    Shape{"OutBounce", Ease::OutBounce, 0.4727f, 0.7656f, 0.9727f},
                    Shape{"Through", Ease::Through({{0, 0}, {0.25f, 0.8f}, {0.5f, 1.2f}, {1, 1}}),
                          0.8f, 1.2f, 1.1417f}),
    [](const auto& shape) { return shape.param.name; });

TEST(Ease, AFreeCurveStaysAtItsEndsOutsideItsPoints) {
  const Ease late = Ease::Through({{0.5f, 0.2f}, {0.8f, 1}});
  EXPECT_EQ(late(0.1f), 0.2f);
  EXPECT_EQ(late(0.9f), 1);
  EXPECT_EQ(Ease::Through({})(0.3f), 0.3f);
}

}  // namespace
}  // namespace Engine
