/*
 * Checks the exact text of plays and moves, and that the record of a mine is told apart from a
 * tile with the same number.
 */
#include "game/match3/moves/play_data.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/moves/board_command.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/swipe_data.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;

TEST(PlayData, ReadsWellInALog) {
  PlayData play;
  play.BoosterFillCounts = {.Attack = 1, .Score = 2};
  play.BoardLastState = {10000011, 99900031};
  play.Moves = {6, 0, 1, 255};
  play.UsedBoosterType = EBoosterType::Hammer;
  play.TotalTime = 2200;
  // Each number of a list ends in a space, even the one before the bracket, and the meters appear
  // twice.
  EXPECT_EQ(play.ToString(),
            "PlayData -> TotalTime: 2200, HasTap: False, HasExtraMove:False, "
            "BoosterFillCounts:[A:1,S:2,D:0], UsedBoosterType:Hammer Score:0, IsValid:False, D:0, "
            "A:1, S:2, BoardLastState:[10000011 99900031 ] Moves:[6 0 1 255 ]");
}

TEST(Moves, ReadWellInALog) {
  EXPECT_EQ((SpawnCommand{.Tile = 60, .Item = EItemType::Red}).ToString(), "Red *60");
  EXPECT_EQ((ShiftCommand{.FromTile = 60, .ToTile = 52}).ToString(EItemType::Red), "Red 60 > 52");
  // One row up adds 8 and one row down takes 8 away; a step sideways changes the tile by 1.
  EXPECT_EQ((SwipeData{9, 17}).ToString(), "SwipedUp from:9 to: 17");
  EXPECT_EQ((SwipeData{9, 1}).ToString(), "SwipedDown from:9 to: 1");
  EXPECT_EQ((SwipeData{9, 8}).ToString(), "SwipedLeft from:9 to: 8");
  EXPECT_EQ((SwipeData{9, 10}).ToString(), "SwipedRight from:9 to: 10");
  EXPECT_EQ(SwipeData().ToString(), "No Swipe");
}

TEST(PlayData, FindsTheRecordOfAMineAndTakesItOut) {
  // The records are 5 3 12, then 12 alone, then 3 12 11 10, each ended by 255. Only the middle one
  // is a mine.
  std::vector<int> log{5, 3, 12, 255, 12, 255, 3, 12, 11, 10, 255};
  EXPECT_TRUE(PlayData::HitsMineObstacle(log));
  PlayData::ClearHitsMineObstacleCommand(log);
  EXPECT_THAT(log, ElementsAre(5, 3, 12, 255, 3, 12, 11, 10, 255));

  // The log still has a 12, but as a tile.
  EXPECT_FALSE(PlayData::HitsMineObstacle(log));
  // Without such a record, clearing leaves the log as it is, with its nine numbers.
  PlayData::ClearHitsMineObstacleCommand(log);
  EXPECT_EQ(log.size(), 9u);
  EXPECT_TRUE(PlayData::HitsMineObstacle({12, 255}));
  EXPECT_FALSE(PlayData::HitsMineObstacle({}));
}

}  // namespace
}  // namespace Glintara::Core::Match3
