/*
 * Runs the shuffler on a tiny board with a single way to a match, so the planted colors decide the
 * result and every stone can be compared.
 */
#include "game/match3/tiles/board_shuffler.h"

#include <gtest/gtest.h>

#include "game/match3/tiles/board_drawing.h"

namespace Glintara::Core::Match3 {
namespace {

/// Only the stones of tile 2 and above it can change places, and only a line of three could come
/// of it.
const Board OneWayOut = DrawBoard({"..R.", "RGB."});

// Tile 2 gets the first weighted color in the shuffler's own order, and tiles 0, 1 and 6 the
// second. With all colors these are pink and green. Swapping tiles 2 and 6 then lines up three
// greens.
TEST(BoardShuffler, PlantsAMove) {
  const struct {
    SpawnerPreset ColorWeights;
    Board Shuffled;
  } cases[] = {
      {AllColorsAlike, DrawBoard({"..G.", "GGP."})},
      {{.RedWeight = 1, .BlueWeight = 1, .YellowWeight = 1}, DrawBoard({"..B.", "BBR."})},
  };
  for (const auto& [color_weights, shuffled] : cases) {
    BoardState board = OneWayOut;
    MoveFinder move_finder(board.Grid());
    EXPECT_TRUE(BoardShuffler(color_weights).Run(board, move_finder, 1));
    for (const int tile : board.Grid().AllTiles()) {
      EXPECT_EQ(board.Item(tile), shuffled.GetItemAtIndex(tile)) << tile;
    }
  }
}

// A planted move takes two colors. With none or only red, some stones come out empty, so each
// shuffle is rejected.
TEST(BoardShuffler, LeavesTheBoardAloneWhenNothingHelps) {
  BoardState board = OneWayOut;
  MoveFinder move_finder(board.Grid());
  for (const SpawnerPreset& color_weights : {SpawnerPreset{}, SpawnerPreset{.RedWeight = 20}}) {
    EXPECT_FALSE(BoardShuffler(color_weights).Run(board, move_finder, 1));
    EXPECT_EQ(board.Item(1), EItemType::Green);
    EXPECT_EQ(board.Item(2), EItemType::Blue);
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
