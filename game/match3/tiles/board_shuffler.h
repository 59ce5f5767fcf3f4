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

  /// Shuffles until there is a valid move. Returns false and leaves the board unchanged when no
  /// shuffle brings one.
  bool Run(BoardState& board, MoveFinder& move_finder, std::uint32_t seed) const;

 private:
  std::vector<TilePreset> KeepWhatIsFixed(const BoardState& board) const;
  /// Chooses colors that make the move valid.
  void Plant(const PossibleValidMove& move, std::vector<TilePreset>& presets) const;

  SpawnerPreset _color_weights;
  // The two colors of a planted move: that of the stone on its target tile, and that of the stones
  // that match once the swap has taken it away.
  SpawnerPreset _target_preset;
  SpawnerPreset _shape_preset;
};

}  // namespace Glintara::Core::Match3
