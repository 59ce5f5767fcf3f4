/*
 * Pins down the exact text of a play, including flags written as words, the booster written by
 * name and the space after the last number of a list.
 */
#include "game/match3/play_data.h"

#include <gtest/gtest.h>

namespace Glintara::Core::Match3 {
namespace {

TEST(PlayData, ReadsWellInALog) {
  PlayData play;
  // The three fills differ, so a mix-up of their order would show.
  play.BoosterFillCounts = {1, 2, 0};
  play.CollectedRedCount = 1;
  play.CollectedBlueCount = 2;
  play.BoardLastState = {10000011, 99900031};
  play.Moves = {6, 0, 1, 255};
  play.UsedBoosterType = EBoosterType::Hammer;
  play.TotalTime = 2200;
  EXPECT_EQ(play.ToString(),
            "PlayData -> TotalTime: 2200, HasTap: False, HasExtraMove:False, "
            "BoosterFillCounts:[A:1,S:2,D:0], UsedBoosterType:Hammer Score:0, IsValid:False, D:0, "
            "A:1, S:2, BoardLastState:[10000011 99900031 ] Moves:[6 0 1 255 ]");
}

}  // namespace
}  // namespace Glintara::Core::Match3
