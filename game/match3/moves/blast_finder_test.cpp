/*
 * Checks the tiles of each blast and their order on drawn boards, where tile 0 is at the bottom
 * left. The fixture keeps one finder for a whole test, so blasts within a test build on each
 * other's hits unless Reset is called. Its random numbers start from a fixed seed.
 */
#include "game/match3/moves/blast_finder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>

#include "game/match3/moves/moves_fixture.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum EItemType;

class BlastFinderTest : public testing::Test {
 protected:
  // Passes no `used` tiles, so whatever a propeller avoids here comes from the finder's own memory
  // or the current blast.
  std::vector<int> Blast(EItemType power_up, int tile, const Board& board) {
    return TilesOf(_finder.GetBlastedTiles(power_up, tile, board, {}));
  }

  // Must be declared before `_finder`, which keeps a reference to it.
  Engine::Random _random{1};
  BlastFinder _finder{_random};
};

TEST_F(BlastFinderTest, PatternsEndAtTheEdges) {
  const Board board = DrawBoard({
      "GYGYGYGY",
      "YGYGYGYG",
      "GYGYGYGY",
      "YGYGYGYG",
      "GYGYGYGY",
  });
  EXPECT_THAT(Blast(Bomb, 19, board), ElementsAre(18, 20, 11, 10, 12, 27, 26, 28));
  // In the corner, five of the eight cells are off the board and are left out.
  EXPECT_THAT(Blast(Bomb, 0, board), ElementsAre(1, 8, 9));
  EXPECT_THAT(Blast(HorizontalRocket, 8, board), ElementsAre(9, 10, 11, 12, 13, 14, 15));
  // The sides take turns until the left one ends at tile 8; then 14 and 15 follow alone.
  EXPECT_THAT(Blast(HorizontalRocket, 11, board), ElementsAre(10, 12, 9, 13, 8, 14, 15));
  EXPECT_THAT(Blast(VerticalRocket, 34, board), ElementsAre(26, 18, 10, 2));
  EXPECT_THAT(Blast(VerticalRocket, 10, board), ElementsAre(18, 2, 26, 34));
}

TEST_F(BlastFinderTest, PropellerFliesToTheBestPowerUpThatIsLeft) {
  const Board board = DrawBoard({
      "oYG*G|xo",
      "YGYGYGYG",
      "xYGYGYGY",
  });
  // The tiles beside, below and above come first, then the target. That is never a power-up that
  // has gone off, or a tile that was hit already.
  EXPECT_THAT(Blast(Propeller, 0, board), ElementsAre(1, 8, 19));
  // Tile 19 held the super stone and is used up now. The bombs on 16 and 23 come next, lowest tile
  // first, then the rocket on 21 and the propeller on 22.
  EXPECT_THAT(Blast(Propeller, 0, board), ElementsAre(1, 8, 16));
  EXPECT_THAT(Blast(Propeller, 0, board), ElementsAre(1, 8, 23));
  EXPECT_THAT(Blast(Propeller, 0, board), ElementsAre(1, 8, 21));
  EXPECT_THAT(Blast(Propeller, 0, board), ElementsAre(1, 8, 22));
}

TEST_F(BlastFinderTest, PropellerFliesToAnyStoneWhenThereIsNothingBetter) {
  const Board board = DrawBoard({"G..Y", "Y...", "xGRB"});
  std::set<int> targets;
  for (int flight = 0; flight < 100; ++flight) {
    // Otherwise the hits would add up, and after four flights no stone would be left to aim at.
    _finder.Reset();
    targets.insert(Blast(Propeller, 0, board).back());
  }
  // Stones 1 and 4 are missing because they are neighbours of tile 0 and hit anyway.
  EXPECT_THAT(targets, ElementsAre(2, 3, 8, 11));
}

TEST_F(BlastFinderTest, PropellerHasATargetEvenWithoutStones) {
  const std::vector<int> tiles = Blast(Propeller, 0, DrawBoard({"..", "x."}));
  // Two neighbours and a target, which may be any of the four tiles, even one of the neighbours
  // again.
  ASSERT_EQ(tiles.size(), 3u);
  EXPECT_LT(tiles.back(), 4);
}

TEST_F(BlastFinderTest, SuperStoneTakesTheMostFrequentColor) {
  // Blue, red and yellow have two stones each, and blue is asked first. No Reset is needed between
  // these boards, since super stones don't look at earlier hits.
  EXPECT_THAT(Blast(SuperStone, 0, DrawBoard({"RBRB", "*YYG"})), ElementsAre(7, 5));
  EXPECT_THAT(Blast(SuperStone, 0, DrawBoard({"RBRR", "*BYG"})), ElementsAre(7, 6, 4));
  EXPECT_THAT(Blast(SuperStone, 0, DrawBoard({"....", "*o.."})), IsEmpty());
  // Without tile 7, red still leads by 3 to 1.
  const BlastList blasted =
      _finder.GetBlastedTiles(SuperStone, 0, DrawBoard({"RRRR", "*BYG"}), TileSet::Of(7));
  EXPECT_THAT(TilesOf(blasted), ElementsAre(7, 6, 5, 4)) << "also what is hit already";
}

TEST_F(BlastFinderTest, SwipedSuperStoneTakesTheColorItWasSwipedWith) {
  const Board board = DrawBoard({"RBRB", "*YYG"});
  // Green has one stone here and the other colors two, so the frequency plays no part.
  const BlastList blasted = BlastFinder::GetBlastedTilesForSuperStone(Green, board);
  EXPECT_EQ(blasted.Tiles(), TileSet::Of(3));
}

}  // namespace
}  // namespace Glintara::Core::Match3
