/*
 * Keeps one number per side, action and match in the preferences. The constructor compares the
 * stored match id with the new one and deletes the counts of the former match if they differ.
 * Count and Add then use only keys with the current id.
 */
#include "game/session/match_actions.h"

#include <string>

#include "core/text/text.h"

namespace Glintara::Views::Game {

namespace {

constexpr std::string_view GameKey = "MatchActions.Game";

// The enum values are the indices, so their order must match the table. Bot and PowerUpTap in
// match 7 give "BotPlayerTapCountPrefsKey7".
std::string KeyOf(MatchSide side, MatchAction action, std::int64_t game_id) {
  // The keys of the counts, by side and action.
  constexpr std::string_view Keys[2][3] = {
      {"FtueHelperPowerUpBlastCountPrefsKey{0}", "FtueHelperScoreBoosterUsageCountPrefsKey{0}",
       "FtueHelperAttackBoosterUsageCountPrefsKey{0}"},
      {"BotPlayerTapCountPrefsKey{0}", "BotPlayerUseScoreBoosterCountPrefsKey{0}",
       "BotPlayerUseAttackBoosterCountPrefsKey{0}"}};
  return Qorvel::Core::Format(Keys[static_cast<int>(side)][static_cast<int>(action)], game_id);
}

}  // namespace

MatchActions::MatchActions(std::int64_t game_id) : _game_id(game_id) {
  const std::int64_t last_game = _preferences.GetLong(GameKey);
  // The same match goes on, so its counts stay.
  if (last_game == game_id) return;
  _preferences.SetLong(GameKey, game_id);
  for (const MatchSide side : {MatchSide::Player, MatchSide::Bot}) {
    for (const MatchAction action :
         {MatchAction::PowerUpTap, MatchAction::ScoreBooster, MatchAction::AttackBooster}) {
      _preferences.DeleteKey(KeyOf(side, action, last_game));
    }
  }
}

int MatchActions::Count(MatchSide side, MatchAction action) const {
  return _preferences.GetInt(KeyOf(side, action, _game_id));
}

void MatchActions::Add(MatchSide side, MatchAction action) {
  _preferences.SetInt(KeyOf(side, action, _game_id), Count(side, action) + 1);
}

}  // namespace Glintara::Views::Game
