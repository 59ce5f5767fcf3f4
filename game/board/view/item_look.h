#pragma once

#include <string_view>

#include "engine/stage/geometry/color.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// The pictures of an item, and of the pieces into which a stone breaks.
struct ItemLook {
  std::string_view Picture;
  Engine::Color Light;
  std::string_view Shard;  // only for stones
};

const ItemLook& LookOf(Core::Match3::EItemType item);

}  // namespace Glintara::Views::Game
