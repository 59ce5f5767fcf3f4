#pragma once

#include <functional>
#include <span>
#include <utility>

#include "game/board/view/board_animation_controller.h"
#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/tiles/tile_set.h"

namespace Glintara::Views::Game {

/// Is told of every power-up that a blast reaches, and starts its animation if it goes off.
using PowerUpReached = std::function<void(int tile)>;

/// The blast of one command. Its animation calls `Hit` for each tile that it reaches. Only the
/// first hit on a tile counts: a stone that ice or ivy has saved from it stays.
class Blast {
 public:
  Blast(BoardAnimationController& board, PowerUpReached reached)
      : _board(board), _reached(std::move(reached)) {}

  void Hit(int tile) {
    if (_hit.Contains(tile)) return;
    _hit.Add(tile);
    _board.TryToBlast(tile, _reached);
  }
  void Hit(std::span<const Core::Match3::PowerUpBlastData> tiles) {
    for (const auto& tile : tiles) Hit(tile.TileIndex);
  }
  /// Sets off the power-up that the animation has put on this tile.
  void SetOff(int tile) { _reached(tile); }

 private:
  BoardAnimationController& _board;
  PowerUpReached _reached;
  Core::Match3::TileSet _hit;
};

}  // namespace Glintara::Views::Game
