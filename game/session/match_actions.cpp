#include "game/session/match_actions.h"

#include <string>

#include "core/text/text.h"

namespace Glintara::Views::Game {

namespace {

constexpr std::string_view GameKey = "MatchActions.Game";

std::string KeyOf(MatchSide side, MatchAction action) {
  return Qorvel::Core::Format("MatchActions.{0}.{1}", side, action);
}

}  // namespace

MatchActions::MatchActions(std::int64_t game_id) {
  if (_preferences.GetLong(GameKey) == game_id) return;
  _preferences.SetLong(GameKey, game_id);
  for (const MatchSide side : {MatchSide::Player, MatchSide::Bot}) {
    for (const MatchAction action :
         {MatchAction::PowerUpTap, MatchAction::ScoreBooster, MatchAction::AttackBooster}) {
      _preferences.DeleteKey(KeyOf(side, action));
    }
  }
}

int MatchActions::Count(MatchSide side, MatchAction action) const {
  return _preferences.GetInt(KeyOf(side, action));
}

void MatchActions::Add(MatchSide side, MatchAction action) {
  _preferences.SetInt(KeyOf(side, action), Count(side, action) + 1);
}

}  // namespace Glintara::Views::Game
