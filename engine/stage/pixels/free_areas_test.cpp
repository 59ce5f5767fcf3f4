/*
 * Puts `FreeAreas` through a long random mix of taking and giving back, then fills an area
 * completely and empties it again.
 */
#include "engine/stage/pixels/free_areas.h"

#include <gtest/gtest.h>
#include <vector>

#include "engine/runtime/random.h"

namespace Engine {
namespace {

TEST(FreeAreas, NeverGivesTheSamePlaceTwice) {
  constexpr SDL_Rect Whole{0, 0, 256, 256};
  FreeAreas areas(Whole.w, Whole.h);
  Random random(7);
  std::vector<SDL_Rect> taken;
  for (int i = 0; i < 2000; ++i) {
    if (!taken.empty() && random.Range(0, 3) == 0) {
      const auto given_back = taken.begin() + random.Range(0, static_cast<int>(taken.size()));
      areas.GiveBack(*given_back);
      taken.erase(given_back);
      continue;
    }
    const auto area = areas.Take(random.Range(1, 60), random.Range(1, 60));
    if (!area) continue;
    SDL_Rect all;
    // The union with the whole is the whole itself just when the area doesn't stick out.
    SDL_UnionRect(&Whole, &*area, &all);
    ASSERT_TRUE(SDL_RectEquals(&all, &Whole));
    for (const SDL_Rect& other : taken) ASSERT_FALSE(SDL_HasIntersection(&*area, &other));
    taken.push_back(*area);
  }
}

TEST(FreeAreas, IsWholeAgainWhenEverythingIsBack) {
  FreeAreas areas(100, 100);
  std::vector<SDL_Rect> taken;
  while (const auto area = areas.Take(25, 20)) taken.push_back(*area);
  // Four columns of 25 and five rows of 20 leave no gap.
  EXPECT_EQ(taken.size(), 20);
  for (const SDL_Rect& area : taken) areas.GiveBack(area);
  // Fits only if all pieces have merged into a single area.
  EXPECT_TRUE(areas.Take(100, 100));
}

}  // namespace
}  // namespace Engine
