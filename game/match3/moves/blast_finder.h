#pragma once

#include "engine/runtime/random.h"
#include "game/match3/moves/blast_list.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

/// Decides which tiles a power-up blasts. Its own tile is never among them.
class BlastFinder {
 public:
  explicit BlastFinder(Engine::Random& random) : _random(random) {}

  /// To be called when a new move begins.
  void Reset() { _hit = {}; }

  /// For a power-up that was tapped, swiped or set off by something else. Super stones and
  /// propellers don't aim at `used` tiles.
  BlastList GetBlastedTiles(EItemType power_up, int tile, const BoardState& board, TileSet used);

  /// For a super stone that was swiped with a stone of `color`.
  static BlastList GetBlastedTilesForSuperStone(EItemType color, const BoardState& board);

 private:
  Engine::Random& _random;
  TileSet _hit;  // by power-ups in this move: no propeller aims there
};

}  // namespace Glintara::Core::Match3
