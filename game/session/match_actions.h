#pragma once

#include <cstdint>

#include "core/files/preferences.h"

namespace Glintara::Views::Game {

enum class MatchAction { PowerUpTap, ScoreBooster, AttackBooster };
enum class MatchSide { Player, Bot };

/// Counts how often each side has done something in the current match. The counts are kept when the
/// program ends, as the match may go on. They are deleted when another match begins.
class MatchActions {
 public:
  explicit MatchActions(std::int64_t game_id);

  int Count(MatchSide side, MatchAction action) const;
  void Add(MatchSide side, MatchAction action);

 private:
  Qorvel::Core::Util::Preferences _preferences;
  const std::int64_t _game_id;
};

}  // namespace Glintara::Views::Game
