#pragma once

#include "engine/runtime/random.h"
#include "game/match3/moves/blast_list.h"
#include "game/match3/moves/booster_type_fwd.h"
#include "game/match3/tiles/board_state.h"

namespace Glintara::Core::Match3 {

/// What each booster does: which tiles a score booster blasts, or on which an attack booster puts
/// its obstacle.
class BoosterTrigger {
 public:
  explicit BoosterTrigger(Engine::Random& random) : _random(random) {}

  /// `tile` is what the player aimed at; boosters that need no aim don't look at it. Boosters
  /// without a pattern affect no tile.
  BlastList GetBlastedTiles(EBoosterType booster, int tile, const BoardState& board);

  /// Whether the booster removes what lies on its first tile even under ice or ivy. This earns no
  /// points.
  static bool KnocksOutFirstTile(EBoosterType booster);

  /// Whether the booster's tiles are chosen at random.
  static bool IsRandom(EBoosterType booster);

 private:
  void AddMeteors(BlastList& blasted, const BoardGrid& grid);

  Engine::Random& _random;
};

}  // namespace Glintara::Core::Match3
