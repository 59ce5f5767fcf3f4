/*
 * Builds boards from encoded tiles and weights from lists, including input that is too short, too
 * long or unknown.
 */
#include "game/match3/tiles/level_builder.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace Glintara::Core::Match3 {
namespace {

constexpr int Ivy = 10020011;  // on a red stone

// Blue stones everywhere, except for the ivy on tile 8, the first of the second row, and a mine
// without a stone on tile 63, the last of the top row.
std::vector<int> SerializedBoard() {
  std::vector<int> tiles(64, 30000011);
  tiles[8] = Ivy;
  tiles[63] = 99930031;
  return tiles;
}

TEST(LevelBuilder, BuildsTheBoardThatTheServerSent) {
  const Board board = LevelBuilder::Build(SerializedBoard(), {.BlueWeight = 5}).value();

  EXPECT_EQ(board.RowCount(), 8);
  EXPECT_EQ(board.GetItemAtIndex(0), EItemType::Blue);
  EXPECT_EQ(board.GetObstacleAtIndex(8), EObstacleType::Ivy);
  EXPECT_EQ(board.Tiles()[63], (Tile{.TileType = ETileType::Refillable,
                                     .SpawnerValue = 1,
                                     .SpawnerPreset = {.BlueWeight = 5},
                                     .ObstacleType = EObstacleType::Mine}));
  EXPECT_EQ(std::ranges::count_if(board.Tiles(), &Tile::IsSpawner), 8);
}

// Removing the unknown last number leaves 63 valid ones, so the second refusal comes from the
// length alone.
TEST(LevelBuilder, RefusesABoardThatIsShortOrHasUnknownTiles) {
  std::vector<int> tiles = SerializedBoard();
  tiles.back() = 12000021;
  EXPECT_FALSE(LevelBuilder::Build(tiles, {}));
  tiles.pop_back();
  EXPECT_FALSE(LevelBuilder::Build(tiles, {}));
}

TEST(LevelBuilder, ColorsWithoutAWeightNeverComeButForAMissingList) {
  EXPECT_EQ(LevelBuilder::ColorWeights(std::vector{5, 0, 7}),
            (SpawnerPreset{.RedWeight = 5, .BlueWeight = 7}));
  EXPECT_EQ(LevelBuilder::ColorWeights(std::vector{1, 2, 3, 4, 5, 6, 7}),
            (SpawnerPreset{1, 2, 3, 4, 5, 6}));
  // An empty list gives weights that can't spawn anything, whereas `{}` below is an absent list
  // and gives all colors the same chance.
  EXPECT_FALSE(LevelBuilder::ColorWeights(std::vector<int>()).IsValid());
  EXPECT_EQ(LevelBuilder::ColorWeights({}), AllColorsAlike);
}

}  // namespace
}  // namespace Glintara::Core::Match3
