/*
 * Checks that a path meets its points, keeps its pace and copes with having no length. The pace is
 * judged by cutting the progress into 100 equal steps and comparing how far each leads.
 */
#include "engine/stage/geometry/path.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

namespace Engine {
namespace {

TEST(Path, LeadsSmoothlyThroughAllPointsAtAnEvenPace) {
  Path path({{100, 0}, {100, 300}});
  path.SetStart({0, 0});
  EXPECT_EQ(path.At(0), (Vector2{0, 0}));
  EXPECT_EQ(path.At(1), (Vector2{100, 300}));

  float nearest_to_corner = 1000;
  float shortest = 1000;
  float longest = 0;
  for (int i = 0; i < 100; ++i) {
    const Vector2 place = path.At(static_cast<float>(i) / 100);
    const float step = (path.At(static_cast<float>(i + 1) / 100) - place).Length();
    nearest_to_corner = std::min(nearest_to_corner, (place - Vector2{100, 0}).Length());
    shortest = std::min(shortest, step);
    longest = std::max(longest, step);
  }
  // The path goes through the corner, so some sampled place must lie less than one step from it.
  EXPECT_LT(nearest_to_corner, longest);
  // The pace is only nearly even, because `At` goes straight between measured places.
  EXPECT_GT(shortest, longest * 0.8f);
}

// Neither path has a length to divide by: one has only its start, the other three equal points.
TEST(Path, AnEmptyOrFlatPathStaysWhereItStarts) {
  for (const std::vector<Vector2>& points : {std::vector<Vector2>{}, {{5, 5}, {5, 5}}}) {
    Path path(points);
    path.SetStart({5, 5});
    EXPECT_EQ(path.At(0.3f), (Vector2{5, 5}));
  }
}

}  // namespace
}  // namespace Engine
