#pragma once

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/tweens/tween.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// Tells what is in a chest of the table, until the player touches anything.
class RewardTooltip final : public Engine::Component {
 public:
  void Show(const Data::LeagueRewardDefinition& definition);

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  Engine::Ref<Engine::Object> _rewards = Child("Rewards");
  Engine::Template _reward = Child("Reward");
  Engine::Tween _motion;
};

}  // namespace Glintara::Views::League
