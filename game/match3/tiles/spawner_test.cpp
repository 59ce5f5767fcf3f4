/*
 * Pins down the exact items that a Spawner draws from given seeds, and how it treats weights of 0
 * or less.
 */
#include "game/match3/tiles/spawner.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <vector>

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using enum EItemType;

std::vector<EItemType> Draw(std::uint32_t seed, const SpawnerPreset& weights, int count) {
  // One spawner makes all the draws, as each draw advances its state.
  Spawner spawner(seed);
  std::vector<EItemType> items;
  while (std::ssize(items) < count) items.push_back(spawner.GenerateItemFromPreset(weights));
  return items;
}

// Both phones of a duel and its server draw the same stones from a seed.
TEST(Spawner, SameSeedSameItemsEverywhere) {
  // A change to the generator's steps, the order of SpawnerWeights or the comparison of sums can
  // break this sequence.
  EXPECT_THAT(Draw(1, AllColorsAlike, 10),
              ElementsAre(Red, Red, Yellow, Red, Yellow, Red, Red, Red, Blue, Pink));
}

TEST(Spawner, DrawsOnlyWhatHasAWeight) {
  EXPECT_THAT(Draw(5, {.BlueWeight = 1}, 3), ElementsAre(Blue, Blue, Blue));
  // The total is -3 + 7 = 4, so at most 3 is drawn, and the only positive weight reaches that.
  EXPECT_THAT(Draw(5, {.GreenWeight = -3, .SuperStoneWeight = 7}, 2),
              ElementsAre(SuperStone, SuperStone));
  EXPECT_THAT(Draw(5, {}, 2), ElementsAre(None, None));
  // Seed 0 stays 0 at every step, so the first kind with a weight wins each time.
  EXPECT_THAT(Draw(0, {.YellowWeight = 5, .PinkWeight = 5}, 2), ElementsAre(Yellow, Yellow));
}

}  // namespace
}  // namespace Glintara::Core::Match3
