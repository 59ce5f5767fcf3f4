/*
 * Fills small boards with gaps and checks the exact order of falls and new stones. Each case draws
 * a board, may put an obstacle on it, and compares the log as text, where "7 > 4" is an item
 * moving from 7 to 4 and "7 Red" a new stone. Tile 0 is at the bottom left, and new stones come in
 * on the top row.
 */
#include "game/match3/moves/board_filler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/moves/moves_fixture.h"
#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class BoardFillerTest : public testing::Test {
 protected:
  // State and spawner are made anew with the same seed, so a board can be filled repeatedly and
  // the colors repeat.
  std::vector<std::string> Fill(const Board& board) {
    BoardState state(board);
    std::vector<int> log;
    BoardCommandSerializer serializer(log);
    BoardFiller(state, board, serializer).Run(1);
    return Describe(log);
  }

  // Takes the board by value, so the caller's own stays without the obstacle.
  static Board WithObstacle(Board board, int tile, EObstacleType obstacle) {
    board.SetObstacle(tile, obstacle);
    return board;
  }
};

TEST_F(BoardFillerTest, ColumnsFallRowByRowAndSpawnersFollow) {
  // Two gaps per column need two passes. In each, every loose item drops one row, lowest tile
  // first, and then the spawners fill the top row.
  EXPECT_THAT(Fill(DrawBoard({"RGB", "RGB", "R..", "R.."})),
              ElementsAre("7 > 4", "8 > 5", "10 > 7", "11 > 8", "10 Red", "11 Red", "4 > 1",
                          "5 > 2", "7 > 4", "8 > 5", "10 > 7", "11 > 8", "10 Yellow", "11 Red"));
  EXPECT_THAT(Fill(DrawBoard({"RGB", "RGB"})), IsEmpty());
}

TEST_F(BoardFillerTest, ItemsSlideUnderWhatBlocksAColumn) {
  // Nothing reaches the gap from above, so the left neighbour goes there first.
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"RGB", "RGB", "R.B"}), 4, EObstacleType::Ice)),
              ElementsAre("3 > 1", "6 > 3", "6 Red"));
  // At the edges there is but one neighbour.
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"RGB", "RGB", ".GB"}), 3, EObstacleType::Ivy)),
              ElementsAre("4 > 0", "7 > 4", "7 Red"));
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"RGB", "RGB", "RG."}), 5, EObstacleType::Ivy)),
              ElementsAre("4 > 2", "7 > 4", "7 Red"));
  // A mine blocks nothing.
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"RGB", "RGB", "R.B"}), 4, EObstacleType::Mine)),
              ElementsAre("4 > 1", "7 > 4", "7 Red"));
}

TEST_F(BoardFillerTest, NothingSlidesWhereAnItemFallsAnyway) {
  Board board = DrawBoard({"GR", "GR", "GR", "G."});
  board.SetObstacle(4, EObstacleType::Ice);
  board.SetObstacle(5, EObstacleType::Ice);
  // Tile 2 could slide into the gap on 1, but 3 still holds an item above it, which falls instead.
  // Under the ice, 3 then stays empty.
  EXPECT_THAT(Fill(board), ElementsAre("3 > 1"));
}

TEST_F(BoardFillerTest, NothingSlidesWhereASpawnerReachesSlantwise) {
  // Two gaps lie under the ice. New items come to the upper one, and fall on to the lower one.
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"RG", "RG", ".G", ".G"}), 4, EObstacleType::Ice)),
              ElementsAre("5 > 2", "7 > 5", "7 Red", "2 > 0", "5 > 2", "7 > 5", "7 Red"));
  // The mirror image, with items sliding to the right.
  EXPECT_THAT(Fill(WithObstacle(DrawBoard({"GR", "GR", "G.", "G."}), 5, EObstacleType::Ice)),
              ElementsAre("4 > 3", "6 > 4", "6 Red", "3 > 1", "4 > 3", "6 > 4", "6 Red"));
}

TEST_F(BoardFillerTest, BlockedSpawnersRest) {
  // The gap is the spawner's own tile, which no item can fall into.
  const Board board = DrawBoard({".GB", "RGB"});
  EXPECT_THAT(Fill(WithObstacle(board, 3, EObstacleType::Ivy)), IsEmpty());
  EXPECT_THAT(Fill(WithObstacle(board, 3, EObstacleType::Mine)), ElementsAre("3 Red"));
}

TEST_F(BoardFillerTest, EndsWhenSpawnersHaveNothingToGive) {
  std::vector<Tile> tiles = DrawBoard({"RG", ".."}).Tiles();
  for (Tile& tile : tiles) tile.SpawnerPreset = {};
  EXPECT_THAT(Fill(Board({2, 2}, tiles)), ElementsAre("2 > 0", "3 > 1"));
}

}  // namespace
}  // namespace Glintara::Core::Match3
