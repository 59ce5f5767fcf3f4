/*
 * Tests the board on four tiles: a red stone under ice, a propeller, and above them a blue stone
 * and an empty tile, both spawners. The cases cover swipes, index -1, counted locks, obstacles and
 * the encoded text, and the last one tests the edge checks on an 8 × 8 grid.
 */
#include "game/match3/tiles/board.h"

#include <gtest/gtest.h>

#include "game/match3/tiles/tile_utils.h"

namespace Glintara::Core::Match3 {
namespace {

Board SmallBoard() {
  return Board({2, 2}, {{.ItemType = EItemType::Red, .ObstacleType = EObstacleType::Ice},
                        {.ItemType = EItemType::Propeller},
                        {.ItemType = EItemType::Blue, .SpawnerValue = 1},
                        {.SpawnerValue = 1}});
}

// Tile 2 lies right above tile 0. The swipe itself asks neither about ice nor about locks.
TEST(Board, ASwipeMovesItemsAndNothingElse) {
  Board board = SmallBoard();
  board.LockTile(0);

  board.SwipeItems(0, 2);

  EXPECT_EQ(board.GetItemAtIndex(0), EItemType::Blue);
  EXPECT_EQ(board.GetItemAtIndex(2), EItemType::Red);
  EXPECT_TRUE(board.IsTileBlocked(0));
  EXPECT_TRUE(board.IsTileLocked(0));
  EXPECT_TRUE(board.Tiles()[2].IsSpawner());
}

// Index -1 reads as empty, so a swipe that simply wrote both items would erase the propeller on
// tile 1. The comparison with `before` covers that.
TEST(Board, NoTileReadsAsEmptyAndCannotBeChanged) {
  Board board = SmallBoard();
  const std::vector<Tile> before = board.Tiles();

  board.SetItemAtIndex(-1, EItemType::Red);
  board.RemoveObstacleAtIndex(-1);
  board.LockTile(-1);
  board.SwipeItems(-1, 1);

  EXPECT_EQ(board.Tiles(), before);
  EXPECT_EQ(board.GetItemAtIndex(-1), EItemType::None);
  EXPECT_EQ(board.GetObstacleAtIndex(-1), EObstacleType::None);
  EXPECT_FALSE(board.IsTileBlocked(-1));
}

TEST(Board, ATileStaysLockedUntilEverybodyHasLetGoOfIt) {
  Board board = SmallBoard();
  board.LockTile(1);
  board.LockAllTiles();

  board.UnlockAllTiles();
  EXPECT_FALSE(board.IsTileLocked(0));
  EXPECT_TRUE(board.AnyTilesLocked());

  // Tile 1 needs one more unlock, and the second is one too many. It must not push the count below
  // zero, or the next lock would not hold.
  board.UnlockAllTiles();
  board.UnlockAllTiles();
  EXPECT_FALSE(board.AnyTilesLocked());
  board.LockTile(1);
  EXPECT_TRUE(board.IsTileLocked(1));
}

TEST(Board, AMineIsAnObstacleThatDoesNotBlock) {
  Board board = SmallBoard();
  board.RemoveAllObstacles();
  EXPECT_FALSE(board.HasAnyObstacles());

  board.SetObstacle(3, EObstacleType::Mine);

  EXPECT_TRUE(board.HasAnyObstacles());
  EXPECT_FALSE(board.IsTileBlocked(3));
}

TEST(Board, ReadsAsItTravels) {
  EXPECT_EQ(SmallBoard().ToString(), "10010011,10000021,30000011,99900031");
}

TEST(TileUtils, KnowsTheEdgesOfTheBoard) {
  using namespace TileUtils;
  // Tile 55 is in row 6 of 0 to 7, so there is one row above it but not two.
  EXPECT_TRUE(HasTilesAbove(55, 8, 8, 1));
  EXPECT_FALSE(HasTilesAbove(55, 8, 8, 2));
  EXPECT_FALSE(HasTilesBelow(7, 8, 1));
  // Tile 58 is in column 2, with just two tiles to its left.
  EXPECT_TRUE(HasTilesOnTheLeft(58, 8, 2));
  EXPECT_FALSE(HasTilesOnTheLeft(58, 8, 3));
  EXPECT_FALSE(HasTilesOnTheRight(15, 8, 1));
}

}  // namespace
}  // namespace Glintara::Core::Match3
