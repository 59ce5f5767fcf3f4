/*
 * Finds an item's pictures and light in a constant table, with the number of the enum value as the
 * row.
 */
#include "game/board/view/item_look.h"

#include <array>

namespace Glintara::Views::Game {

using Engine::Color;

const ItemLook& LookOf(Core::Match3::EItemType item) {
  static constexpr Color Gilt = Color::FromHex(0xFFC95A);
  // In the order of `EItemType`.
  static constexpr std::array<ItemLook, 12> Looks{{
      {},
      {"stone_red", Color::FromHex(0xFF5D56), "fx_shard_red"},
      {"stone_green", Color::FromHex(0x4FDB72), "fx_shard_green"},
      {"stone_blue", Color::FromHex(0x4DBBFF), "fx_shard_blue"},
      {"stone_yellow", Color::FromHex(0xFFDD3D), "fx_shard_yellow"},
      {"stone_pink", Color::FromHex(0xFF8CD0), "fx_shard_pink"},
      {"stone_orange", Color::FromHex(0xFFA22E), "fx_shard_orange"},
      {"power_bomb", Gilt, ""},
      {"power_rocket_h", Gilt, ""},
      {"power_rocket_v", Gilt, ""},
      {"power_propeller", Gilt, ""},
      {"power_super", Gilt, ""},
  }};
  // The table is static, so callers may keep the reference. A new item type needs a row at its own
  // number: `at` throws `std::out_of_range` for a number of 12 or more.
  return Looks.at(static_cast<std::size_t>(item));
}

}  // namespace Glintara::Views::Game
