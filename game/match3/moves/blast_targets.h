#pragma once

#include "engine/runtime/random.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

// What blasts that choose for themselves aim at.

/// What a super stone or a slingshot takes: the stones of the color that is the most frequent one
/// outside `avoided`. All of them, once the color is chosen.
TileSet GetMostFrequentStones(const BoardState& board, TileSet avoided);

/// Where a propeller flies: to the best power-up outside `avoided`, else to any stone there.
int PickPropellerTarget(const BoardState& board, TileSet avoided, Engine::Random& random);

/// Any stone outside `avoided`; when there is none, any tile of the whole board.
int PickRandomStone(const BoardState& board, TileSet avoided, Engine::Random& random);

}  // namespace Glintara::Core::Match3
