/*
 * Shows the rules of the leagues under the plaque of the player's league, and lets them appear one
 * by one. SetData keeps where the popup was opened from, which OnStart reports to tracking before
 * it starts the animations.
 */
#include "game/meta/league/league_tutorial.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "game/meta/league/league_look.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<LeagueTutorial> Tag("LeagueTutorial");

void LeagueTutorial::SetData(bool is_from_lobby) {
  _is_from_lobby = is_from_lobby;
  _plaque->SetPicture(LookOf(Data::LeagueModel::Current().UserLeague()).Plaque);
}

void LeagueTutorial::OnStart() {
  Tracking::LeagueTrackingHelper::LeagueRulesSeen(_is_from_lobby);
  // The rules start at 0.25 s, 0.37 s, 0.49 s and so on. Each is made transparent and smaller at
  // once, or it would be visible until its delay is over.
  for (Seconds delay = 0.25s; const auto& rule : _rules) {
    rule->SetAlpha(0);
    rule->Owner().SetScale(0.8f);
    Tween::Fade(*rule, 1, 0.2s).SetDelay(delay);
    Tween::Scale(rule->Owner(), 1, 0.35s).SetEase(Ease::OutBack).SetDelay(delay);
    delay += 0.12s;
  }
}

}  // namespace Glintara::Views::League
