/*
 * Checks CreateBoard through the tiles it returns: no match at the start, a gap where no colour
 * fits, and presets carried over into tiles.
 */
#include "game/match3/board/board_creator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/match3/board/board.h"
#include "game/match3/board/board_state.h"
#include "game/match3/board/match_finder.h"

namespace Glintara::Core::Match3 {
namespace {

using testing::IsEmpty;

std::vector<TilePreset> AllTilesFrom(const SpawnerPreset& weights) {
  std::vector<TilePreset> presets(64);
  for (TilePreset& preset : presets) preset.InitialPreset = weights;
  return presets;
}

TEST(BoardCreator, NoMatchIsThereFromTheStart) {
  // One weight is three times the others, which makes chance matches more likely.
  const std::vector<TilePreset> presets = AllTilesFrom({60, 20, 20, 20, 20, 20});
  MatchFinder finder(BoardGrid{8, 8});
  for (std::uint32_t seed = 0; seed < 500; ++seed) {
    const Board board(8, 8, CreateBoard(presets, 8, seed));
    // Gaps would be an easy way to avoid matches, so none may be left when there are six weights
    // to choose from.
    ASSERT_TRUE(BoardState(board).Empty().IsEmpty()) << seed;
    ASSERT_THAT(finder.FindMatches(board), IsEmpty()) << seed;
  }
}

TEST(BoardCreator, LeavesATileEmptyWhereEveryColorWouldMatch) {
  // Only red can be drawn: tile 2 would complete a line of three and stays empty, and after that
  // gap tile 3 can be red again.
  const std::vector<Tile> tiles = CreateBoard(AllTilesFrom({.RedWeight = 1}), 8, 1);
  EXPECT_EQ(tiles[1].ItemType, EItemType::Red);
  EXPECT_EQ(tiles[2].ItemType, EItemType::None);
  EXPECT_EQ(tiles[3].ItemType, EItemType::Red);
}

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
  // A disabled tile drops its weights and gets no item.
  EXPECT_EQ(tiles[0], (Tile{.TileType = ETileType::Disabled}));
  EXPECT_EQ(tiles[1], (Tile{.TileType = ETileType::Refillable,
                            .ItemType = EItemType::Bomb,
                            .SpawnerValue = 1,
                            .SpawnerPreset = weights,
                            .ObstacleType = EObstacleType::Ivy}));
  // A preset without weights leaves the tile empty but refillable.
  EXPECT_EQ(tiles[2], (Tile{.TileType = ETileType::Refillable}));
}

}  // namespace
}  // namespace Glintara::Core::Match3
