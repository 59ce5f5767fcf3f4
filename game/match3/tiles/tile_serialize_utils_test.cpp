/*
 * Checks the packing against fixed numbers, then there and back for each pair of item and
 * obstacle, and last with input that isn't packed or names no tile.
 */
#include "game/match3/tiles/tile_serialize_utils.h"

#include <climits>
#include <gtest/gtest.h>

namespace Glintara::Core::Match3 {
namespace {

using enum EItemType;

TEST(TileSerializeUtils, PutsItemAndObstacleIntoEightDigits) {
  const struct {
    EItemType Item;
    EObstacleType Obstacle;
    int Value;
  } cases[] = {
      {Red, EObstacleType::None, 10000011},       {Propeller, EObstacleType::None, 10000021},
      {SuperStone, EObstacleType::Ivy, 11020021}, {None, EObstacleType::None, 99900031},
      {None, EObstacleType::Mine, 99930031},      {Red, EObstacleType::Ice, 10010011},
  };
  for (const auto& [item, obstacle, value] : cases) {
    EXPECT_EQ(TileSerializeUtils::Serialize(item, obstacle), value);
  }
}

TEST(TileSerializeUtils, EveryTileComesBackAsItWas) {
  for (int item = 0; item <= 11; ++item) {
    for (int obstacle = 0; obstacle <= 3; ++obstacle) {
      const Tile tile{.TileType = ETileType::Refillable,
                      .ItemType = static_cast<EItemType>(item),
                      .SpawnerValue = 1,
                      .SpawnerPreset = {.BlueWeight = 20},
                      .ObstacleType = static_cast<EObstacleType>(obstacle),
                      .LockValue = 2};
      // Only item and obstacle differ from `tile`, so the test also fails if `Deserialize` touches
      // the spawner or the lock.
      Tile other = tile;
      other.ItemType = Orange;
      other.ObstacleType = EObstacleType::None;

      EXPECT_EQ(TileSerializeUtils::Deserialize(TileSerializeUtils::Serialize(tile), other), tile);
    }
  }
}

TEST(TileSerializeUtils, ReadsPlainItemsAndMissingDigitCounts) {
  EXPECT_EQ(TileSerializeUtils::Deserialize(3, {}), Tile{.ItemType = Blue});
  EXPECT_EQ(TileSerializeUtils::Deserialize(0, {.ItemType = Red}), Tile{});
  // The last digit, the obstacle's count, is 0 here. Its field is 0 too, so that reads as no
  // obstacle, and 100 with a count of 1 is still red.
  EXPECT_EQ(TileSerializeUtils::Deserialize(10000010, {}), Tile{.ItemType = Red});
}

TEST(TileSerializeUtils, RefusesWhatIsNoTile) {
  // The eight-digit ones fail by their fields: 12000021 holds item 12, and 10040011 holds obstacle
  // 4. Numbers of other lengths are taken as plain items and are out of range.
  for (const int value : {-5, 12, 1234567, 100000000, 12345678, 12000021, 10040011, INT_MIN}) {
    EXPECT_EQ(TileSerializeUtils::Deserialize(value, {}), std::nullopt) << value;
  }
}

}  // namespace
}  // namespace Glintara::Core::Match3
