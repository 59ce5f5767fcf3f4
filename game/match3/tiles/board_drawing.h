#pragma once

#include <initializer_list>
#include <string_view>

#include "game/match3/tiles/board.h"

namespace Glintara::Core::Match3 {

/// A board as players see it, the top row first. Letters are the colors of stones, o a bomb, - and
/// | rockets, x a propeller, * a super stone, a dot nothing. The top row spawns all colors alike.
Board DrawBoard(std::initializer_list<std::string_view> rows);

}  // namespace Glintara::Core::Match3
