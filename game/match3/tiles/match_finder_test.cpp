/*
 * Checks which matches a MatchFinder reports, on drawn boards and on random ones. The tests on
 * drawn boards compare through Matches(), whose text fixes the shape, its tiles and their order
 * all at once. The random test goes by rules that hold among the matches of one board instead: no
 * shared tile, and priorities that never rise.
 */
#include "game/match3/tiles/match_finder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/runtime/random.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

std::vector<std::string> Matches(const Board& board) {
  MatchFinder finder(board.Grid());
  std::vector<std::string> matches;
  for (const MatchResult& match : finder.FindMatches(board)) {
    matches.push_back(match.ToString());
  }
  return matches;
}

TEST(MatchFinder, FindsEveryShape) {
  // Each match lists its tiles. The power-up appears on the first one.
  const struct {
    // Rows are drawn from the top down, but tile 0 lies at the bottom left. In the first L shape
    // the top row is tiles 6 to 8, and the stones below its end are 5 and 2.
    std::initializer_list<std::string_view> Rows;
    std::string_view Match;
  } cases[] = {
      {{"RRR"}, "Horizontal3Match => 2,1,0,-1,-1,-1"},
      {{"RRRR"}, "Horizontal4Match => 2,3,1,0,-1,-1"},
      {{"RRRRR"}, "Horizontal5Match => 2,3,4,1,0,-1"},
      {{"RRRRRR"}, "Horizontal6Match => 2,4,3,5,1,0"},
      {{"R", "R", "R"}, "Vertical3Match => 2,1,0,-1,-1,-1"},
      {{"R", "R", "R", "R"}, "Vertical4Match => 1,2,3,0,-1,-1"},
      {{"R", "R", "R", "R", "R"}, "Vertical5Match => 2,3,4,1,0,-1"},
      {{"R", "R", "R", "R", "R", "R"}, "Vertical6Match => 2,4,3,5,1,0"},
      {{"RR", "RR"}, "SquareMatch => 3,2,1,0,-1,-1"},
      {{"RRR", "..R", "..R"}, "LShapeMatch => 8,7,6,5,2,-1"},
      {{"RRR", "R..", "R.."}, "LShapeMatch => 6,7,8,3,0,-1"},
      {{"..R", "..R", "RRR"}, "LShapeMatch => 2,1,0,5,8,-1"},
      {{"R..", "R..", "RRR"}, "LShapeMatch => 0,1,2,3,6,-1"},
      {{"RRR", ".R.", ".R."}, "TShapeMatch => 7,6,8,4,1,-1"},
      {{"R..", "RRR", "R.."}, "TShapeMatch => 3,4,5,0,6,-1"},
      {{".R.", ".R.", "RRR"}, "TShapeMatch => 1,2,0,4,7,-1"},
      {{"..R", "RRR", "..R"}, "TShapeMatch => 5,4,3,8,2,-1"},
  };
  // The single expected entry also demands that the shorter lines inside a long one are not
  // reported.
  for (const auto& [rows, match] : cases) EXPECT_THAT(Matches(DrawBoard(rows)), ElementsAre(match));

  // No line goes on at the other side of the board.
  EXPECT_THAT(Matches(DrawBoard({"RR..", "..RR"})), IsEmpty());
}

TEST(MatchFinder, OnlyItemsCount) {
  // Ice on tile 1 leaves its stone in the line, while the power-up on tile 5 parts the yellow
  // stones on 4, 6 and 7.
  Board board = DrawBoard({"YGYGYGYG", "RRRPYoYY"});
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
  MatchFinder finder(cross.Grid());
  // Each line of five holds six lines: three of 3, two of 4 and one of 5. With four Ts and four Ls
  // that makes 20. All of them cover tile 12, so only one can remain as a match.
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
    MatchFinder finder(board.Grid());
    TileSet matched;
    // No pattern has a higher priority than 100, so the first match always passes.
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
