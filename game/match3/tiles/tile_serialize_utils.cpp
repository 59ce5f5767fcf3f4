/*
 * Packs an item and an obstacle into one eight-digit number and reads it back. Each gets a
 * three-digit field, filled with zeros at its end, and the last two digits say how many digits of
 * each field count. Without them 1 and 10 would look alike, as both are padded to 100.
 */
#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {

namespace {

constexpr int EmptyTile = 999;

constexpr int DigitCount(int value) {
  int count = 1;
  while (value /= 10) ++count;
  return count;
}

/// Pads a number with zeros at its end to three digits.
constexpr int Pad(int value) {
  return value < 10 ? value * 100 : value * 10;
}

/// Takes zeros off until `digit_count` digits are left.
constexpr int Unpad(int field, int digit_count) {
  // The count is tested after a zero is taken off: 100 stops at 10 for two digits, and goes on to
  // 1 for one.
  while (field > 0 && field % 10 == 0) {
    field /= 10;
    if (DigitCount(field) == digit_count) break;
  }
  return field;
}

}  // namespace

int TileSerializeUtils::Serialize(EItemType item, EObstacleType obstacle) {
  const int item_value = static_cast<int>(item);
  const int obstacle_value = static_cast<int>(obstacle);
  const bool has_item = item != EItemType::None;
  // A field of 0 at the front would leave fewer than eight digits, and `Deserialize` would read a
  // plain item.
  const int item_field = has_item ? Pad(item_value) : EmptyTile;
  const int item_digits = has_item ? DigitCount(item_value) : DigitCount(EmptyTile);
  return item_field * 100000 + Pad(obstacle_value) * 100 + item_digits * 10 +
         DigitCount(obstacle_value);
}

std::optional<Tile> TileSerializeUtils::Deserialize(int serialized_value, Tile tile) {
  int item = serialized_value;
  int obstacle = 0;
  if (serialized_value > 0 && DigitCount(serialized_value) == 8) {
    item = Unpad(serialized_value / 100000, serialized_value / 10 % 10);
    obstacle = Unpad(serialized_value / 100 % 1000, serialized_value % 10);
    if (item == EmptyTile) item = 0;
  }
  if (item < 0 || item > static_cast<int>(EItemType::SuperStone)) return {};
  if (obstacle > static_cast<int>(EObstacleType::Mine)) return {};
  tile.ItemType = static_cast<EItemType>(item);
  tile.ObstacleType = static_cast<EObstacleType>(obstacle);
  return tile;
}

}  // namespace Glintara::Core::Match3
