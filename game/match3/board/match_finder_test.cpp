/*
 * Checks what MatchFinder reports on drawn boards, by comparing the text form of the matches.
 * Tiles are numbered from the bottom left, row by row. The last tests cover overlaps: FindShapes
 * may return shapes that share tiles, while in FindMatches a tile belongs to one match at most.
 */
#include "game/match3/board/match_finder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/runtime/random.h"
#include "game/match3/board/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::vector<std::string> Matches(const Board& board) {
  MatchFinder finder(BoardState(board).Grid());
  std::vector<std::string> matches;
  for (const MatchResult& match : finder.FindMatches(board)) {
    matches.push_back(match.ToString());
  }
  return matches;
}

TEST(MatchFinder, FindsEveryShapeOnce) {
  // Lines are seen from their right or upper end; the power-up appears on the first tile.
  EXPECT_THAT(Matches(DrawBoard({"YGYGYGYG", "RRRPYPYP"})),
              ElementsAre("Horizontal3Match => 2,1,0,-1,-1,-1"));
  EXPECT_THAT(Matches(DrawBoard({"YGYGYGYG", "RRRRYPYP"})),
              ElementsAre("Horizontal4Match => 2,3,1,0,-1,-1"));
  EXPECT_THAT(Matches(DrawBoard({"YGYGYGYG", "RRRRRRYP"})),
              ElementsAre("Horizontal6Match => 2,4,3,5,1,0"));
  EXPECT_THAT(Matches(DrawBoard({"YG", "RP", "RG", "RP", "RG", "RP"})),
              ElementsAre("Vertical5Match => 4,6,8,2,0,-1"));
  EXPECT_THAT(Matches(DrawBoard({"YGYG", "RRYP", "RRPY"})),
              ElementsAre("SquareMatch => 5,4,1,0,-1,-1"));
  // The bar is 8, 9, 10 and the stem 5, 1; tile 9, where they meet, comes first.
  EXPECT_THAT(Matches(DrawBoard({"RRRG", "YRYP", "GRPY"})),
              ElementsAre("TShapeMatch => 9,8,10,5,1,-1"));
  EXPECT_THAT(Matches(DrawBoard({"YGRG", "YPRP", "RRRY"})),
              ElementsAre("LShapeMatch => 2,1,0,6,10,-1"));
}

TEST(MatchFinder, OnlyItemsCount) {
  // The o parts the Y at 4 from those at 6 and 7, so they make no line.
  Board board = DrawBoard({"YGYGYGYG", "RRRPYoYY"});
  // Ice on a tile of the red line doesn't keep the line from matching.
  board.SetObstacle(1, EObstacleType::Ice);
  EXPECT_THAT(Matches(board), ElementsAre("Horizontal3Match => 2,1,0,-1,-1,-1"));
}

TEST(MatchFinder, CrossingShapesOfOneWorthLeaveTheLaterOne) {
  const Board cross = DrawBoard({
      "GYRGY",
      "YGRYG",
      "RRRRR",
      "GYRGY",
      "YGRYG",
  });
  MatchFinder finder(BoardState(cross).Grid());
  // Both lines of five rank 90 and share tile 12. The vertical one stays, and the horizontal
  // leftovers 10, 11 and 13, 14 are too short for a match.
  EXPECT_THAT(finder.FindShapes(cross), SizeIs(20));
  EXPECT_THAT(Matches(cross), ElementsAre("Vertical5Match => 12,17,22,7,2,-1"));
}

TEST(MatchFinder, NoTwoMatchesShareATile) {
  Engine::Random random(1);
  Board board = DrawBoard({"........", "........", "........", "........", "........", "........"});
  for (int round = 0; round < 1000; ++round) {
    for (int tile = 0; tile < board.TotalTileCount(); ++tile) {
      board.SetItemAtIndex(tile, static_cast<EItemType>(random.Range(1, 4)));
    }
    MatchFinder finder(BoardState(board).Grid());
    TileSet matched;
    // Starts at the highest priority there is, 100, so the first match passes; after that the
    // priority must not rise from one match to the next.
    int priority = 100;
    for (const MatchResult& match : finder.FindMatches(board)) {
      ASSERT_FALSE(match.CoveredTiles().Overlaps(matched));
      ASSERT_LE(match.Priority, priority);
      matched |= match.CoveredTiles();
      priority = match.Priority;
    }
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
