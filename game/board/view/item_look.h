#pragma once

#include <string_view>

#include "engine/stage/geometry/color.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// How players know an item, and what is left of a stone that breaks.
struct ItemLook {
  std::string_view Picture;
  Engine::Color Light;
  std::string_view Shard;  // of stones alone
};

const ItemLook& LookOf(Core::Match3::EItemType item);

}  // namespace Glintara::Views::Game
