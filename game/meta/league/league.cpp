/*
 * Fills the popup with the look and table of the current league, and reacts while it is enabled: a
 * countdown runs, a button opens the rules, and signals open a chest's tooltip or dismiss the
 * popup when the league ends. SetData keeps where the player came from, which OnStart and
 * ShowRules pass on later.
 */
#include "game/meta/league/league.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/screens/popup_system.h"
#include "game/meta/league/league_look.h"
#include "game/meta/league/league_tutorial.h"
#include "game/shell/models/league_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Views::League {

using namespace Engine;
using Data::LeagueModel;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<League> Tag("League");

void League::SetData(bool is_from_lobby) {
  _is_from_lobby = is_from_lobby;
  const auto& league = LeagueModel::Current();
  const LeagueLook& look = LookOf(league.UserLeague());
  _plaque->SetPicture(look.Plaque);
  _name->SetKey(look.Name);
  _multipliers->Show();
  _table->Show(league.Leaderboard());
}

void League::OnEnable() {
  _ends_in->Run(LeagueModel::Current().ActiveUntil());
  // These callbacks hold this, so UntilDisabled keeps them no longer than the popup is enabled.
  UntilDisabled() += _info->OnClickUntilDone([this] { return ShowRules(); });
  UntilDisabled() += SignalBus::Get<Config::ShowRewardTooltipSignal>().AddListener(
      [this](int ranking, Vector2 chest) { ShowRewards(ranking, chest); });
  UntilDisabled() += SignalBus::Get<Config::LeagueEndedSignal>().AddListener([this] { Dismiss(); });
}

void League::OnStart() {
  Tracking::LeagueTrackingHelper::LeaderboardSeen(_is_from_lobby);
}

void League::ShowRewards(int ranking, Vector2 chest) {
  const auto* definition = LeagueModel::Current().TryGetRewardDefinition(ranking);
  // There is one tooltip at a time, and a place without a definition has nothing to show.
  if (_rewards || !definition) return;
  constexpr Vector2 AboveChest{0, 44};
  Object& tooltip = _tooltip.Make(Owner());
  _rewards = tooltip.Get<RewardTooltip>();
  _rewards->Show(*definition);
  // The offset is given along the popup's own axes, so it is converted to world space before it is
  // added to the chest's position.
  tooltip.SetPosition(chest + Owner().ToWorld().Direction(AboveChest));
}

Task<> League::ShowRules() {
  const auto rules = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<LeagueTutorial>(
      "Popup - LeagueTutorial", _is_from_lobby, Qtr::Popups::Above);
  // The task lasts until the rules are closed, or ends here when no popup came up.
  if (rules) co_await rules->Closed();
}

}  // namespace Glintara::Views::League
