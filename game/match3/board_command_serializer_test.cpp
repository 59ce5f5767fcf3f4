/*
 * Checks that the mine record, 12 and 255, is told apart from the same numbers within other
 * records: it counts at the start of the log or right after a 255.
 */
#include "game/match3/board_command_serializer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;

TEST(CommandLog, MineRecordIsFoundAndTakenOut) {
  // The first record ends in 12, 255 as well, but there 12 follows a 3. The pair at index 4 is the
  // one to go, which leaves 11 - 2 = 9 numbers.
  std::vector<int> log{5, 3, 12, 255, 12, 255, 3, 12, 11, 10, 255};
  EXPECT_TRUE(HitsMineObstacle(log));
  ClearHitsMineObstacleCommand(log);
  EXPECT_THAT(log, ElementsAre(5, 3, 12, 255, 3, 12, 11, 10, 255));

  // The 12 that is left is a tile.
  EXPECT_FALSE(HitsMineObstacle(log));
  ClearHitsMineObstacleCommand(log);
  EXPECT_EQ(log.size(), 9u);
  EXPECT_TRUE(HitsMineObstacle({12, 255}));
  EXPECT_FALSE(HitsMineObstacle({}));
}

}  // namespace
}  // namespace Glintara::Core::Match3
