#pragma once

#include "engine/runtime/random.h"
#include "game/match3/moves/blast_list.h"
#include "game/match3/moves/combo_type.h"
#include "game/match3/moves/swipe_data.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

/// Decides which tiles two power-ups blast that were swiped into each other.
class ComboTrigger {
 public:
  explicit ComboTrigger(Engine::Random& random) : _random(random) {}

  /// `board` is the board after the swipe. Where a combo brings a power-up to a tile, the list has
  /// that power-up instead of the stone: on the stones that a super stone turns, and on the last
  /// tile, where a propeller carries its partner.
  BlastList GetBlastedTiles(const SwipeData& swipe, EComboType combo, const BoardState& board);

 private:
  void TurnInto(EItemType power_up, BlastList& blasted);

  Engine::Random& _random;
};

}  // namespace Glintara::Core::Match3
