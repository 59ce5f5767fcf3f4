#pragma once

#include <string>

#include "core/text/text.h"
#include "game/match3/moves/random_plays_fixture.h"

namespace Glintara::Views::Game {

/// Something that goes wrong between a player and the game server, in the words of
/// backend/README.md. "heal" ends what lasts.
inline std::string RandomTrouble(Core::Match3::Dice& dice, int player) {
  const auto* const words = dice.Pick({"cut {0}", "cut {0} after {1}", "cut {0} within {1}",
                                       "answer {0} {1} 9999", "repeat {0} {1}", "lose {0} {1}",
                                       "lose {0} {1}", "delay {0} {2}", "mute {0}", "deaf {0}"});
  const int message =
      dice.Pick({2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 13, 14, 15, 20, 21, 22, 9993, 9994, 9995, 9996});
  return Qorvel::Core::Format(words, player, message, dice.Roll(5000));
}

}  // namespace Glintara::Views::Game
