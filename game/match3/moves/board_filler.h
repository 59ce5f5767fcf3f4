#pragma once

#include <array>
#include <cstdint>

#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/spawner.h"
#include "game/match3/tiles/tile_pattern.h"

namespace Glintara::Core::Match3 {

/// Lets items fall and spawners refill the gaps until nothing moves any more. Works on `state`,
/// takes the spawners' weights from `board`, and writes every step to `log` in the order a viewer
/// should see it.
class BoardFiller {
 public:
  BoardFiller(BoardState& state, const Board& board, BoardCommandSerializer& log);

  void Run(std::uint32_t seed);

 private:
  void Spawn(Spawner& spawner);
  bool ShiftOnce();
  TileSet FindTilesOver(TileSet gaps) const;
  /// Where the item on `tile` moves, or -1.
  int FindWayDown(int tile, TileSet gaps) const;
  bool CanBeRefilled(int tile) const;
  TileSet FindTilesOutOfReach() const;

  BoardState& _state;
  const Board& _board;
  BoardCommandSerializer& _log;
  const std::array<TilePattern, 3> _tiles_above;
  TileSet _out_of_reach;  // of any spawner
};

}  // namespace Glintara::Core::Match3
