/*
 * Checks new boards from both sides: random ones against the match finder, and small ones with a
 * single possible item, whose outcome doesn't depend on the seed.
 */
#include "game/match3/tiles/board_creator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_finder.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::Each;
using testing::Field;
using testing::IsEmpty;

// The first weight is three times the others, which makes equal neighbours frequent. The check for
// empty tiles matters too, since a board with gaps could pass as free of matches.
TEST(BoardCreator, NoMatchIsThereFromTheStart) {
  MatchFinder finder(MatchGrid);
  for (std::uint32_t seed = 0; seed < 500; ++seed) {
    const Board board = CreateMatchBoard({60, 20, 20, 20, 20, 20}, seed);
    ASSERT_TRUE(BoardState(board).Empty().IsEmpty()) << seed;
    ASSERT_THAT(finder.FindMatches(board), IsEmpty()) << seed;
  }
}

// Tiles 0 and 1 are red, so tile 2 loses its only color in every pass and stays empty after the
// last. Tile 3 then has an empty neighbour on its left, and red is allowed again.
TEST(BoardCreator, LeavesATileEmptyWhereEveryColorWouldMatch) {
  const Board board = CreateMatchBoard({.RedWeight = 1}, 1);
  EXPECT_EQ(board.GetItemAtIndex(1), EItemType::Red);
  EXPECT_EQ(board.GetItemAtIndex(2), EItemType::None);
  EXPECT_EQ(board.GetItemAtIndex(3), EItemType::Red);
}

TEST(BoardCreator, MayBeginWithMatches) {
  const std::vector<TilePreset> presets(9, {.InitialPreset = {.RedWeight = 1}});
  EXPECT_THAT(CreateBoard(presets, 3, 1, 100, false), Each(Field(&Tile::ItemType, EItemType::Red)));
}

// The disabled tile gets no item in spite of its weights. The last tile has no weights at all, so
// it stays empty without starting the board over.
TEST(BoardCreator, TilesTakeOverTheirPreset) {
  const SpawnerPreset weights{.OrangeWeight = 3};
  const std::vector<TilePreset> presets{
      {.TileType = ETileType::Disabled, .InitialPreset = weights},
      {.InitialPreset = {.BombWeight = 1},
       .IsSpawner = true,
       .SpawnerPreset = weights,
       .ObstacleType = EObstacleType::Ivy},
      {},
  };
  const std::vector<Tile> tiles = CreateBoard(presets, 3, 1);
  EXPECT_EQ(tiles[0], (Tile{.TileType = ETileType::Disabled}));
  EXPECT_EQ(tiles[1], (Tile{.TileType = ETileType::Refillable,
                            .ItemType = EItemType::Bomb,
                            .SpawnerValue = 1,
                            .SpawnerPreset = weights,
                            .ObstacleType = EObstacleType::Ivy}));
  EXPECT_EQ(tiles[2], (Tile{.TileType = ETileType::Refillable}));
}

}  // namespace
}  // namespace Glintara::Core::Match3
