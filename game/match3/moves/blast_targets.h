#pragma once

#include "engine/runtime/random.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

// These choose the targets that the player doesn't aim at.

/// For super stones and slingshots: all stones of the most frequent color. Stones on `avoided`
/// tiles don't count when the color is chosen.
TileSet GetMostFrequentStones(const BoardState& board, TileSet avoided);

/// For propellers: the best power-up outside `avoided`, else any stone outside it.
int PickPropellerTarget(const BoardState& board, TileSet avoided, Engine::Random& random);

/// Any stone outside `avoided`; when there is none, any tile of the whole board.
int PickRandomStone(const BoardState& board, TileSet avoided, Engine::Random& random);

}  // namespace Glintara::Core::Match3
