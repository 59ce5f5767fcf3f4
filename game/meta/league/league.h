#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/meta/league/countdown.h"
#include "game/meta/league/leaderboard_view.h"
#include "game/meta/league/multiplier_table.h"
#include "game/meta/league/reward_tooltip.h"

namespace Glintara::Views::League {

/// "Popup - League" shows the table of the player's league, and what its places bring.
class League final : public Qtr::Popups::PopupBase {
 public:
  /// `is_from_lobby`: the player has asked for it on the lobby's page of the league.
  void SetData(bool is_from_lobby);

 protected:
  void OnEnable() override;
  void OnStart() override;

 private:
  void ShowRewards(int ranking, Engine::Vector2 chest);
  Engine::Task<> ShowRules();

  bool _is_from_lobby = false;
  Engine::Ref<Engine::Image> _plaque = Child("Plaque");
  Engine::Ref<Engine::Text> _name = Child("Plaque/Name");
  Engine::Ref<Countdown> _ends_in = Child("EndsIn");
  Engine::Ref<MultiplierTable> _multipliers = Child("Multipliers");
  Engine::Ref<LeaderboardView> _table = Child("Table");
  Engine::Ref<Engine::Button> _info = Child("Info");
  Engine::Template _tooltip = Child("Tooltip");
  Engine::Ref<RewardTooltip> _rewards;
};

}  // namespace Glintara::Views::League
