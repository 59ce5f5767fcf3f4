#pragma once

#include <cstdint>
#include <vector>

#include "game/match3/tiles/board_creator.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/move_finder.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// Gives a board without valid moves new colors. Power-ups, obstacles and the stones under ice and
/// ivy stay as they are.
class BoardShuffler {
 public:
  explicit BoardShuffler(const SpawnerPreset& color_weights);

  /// Shuffles until there is a valid move. False when that doesn't help: the board is then as it
  /// was.
  bool Run(BoardState& board, MoveFinder& move_finder, std::uint32_t seed) const;

 private:
  std::vector<TilePreset> KeepWhatIsFixed(const BoardState& board) const;
  /// Makes one move certain to be there.
  void Plant(const PossibleValidMove& move, std::vector<TilePreset>& presets) const;

  SpawnerPreset _color_weights;
  // What the planted move is made of: the stone to move away, and the stones that then come
  // together.
  SpawnerPreset _target_preset;
  SpawnerPreset _shape_preset;
};

}  // namespace Glintara::Core::Match3
