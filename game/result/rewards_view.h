#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/result/currency_view.h"
#include "game/result/match_rewards.h"

namespace Glintara::Views::Game {

/// Counts the rewards of the match, one kind after the other. Each then flies to what the player
/// has.
class RewardsView final : public Engine::Component {
 public:
  Engine::Task<> Show(MatchRewards rewards);

 private:
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<CurrencyView> _trophies = Child("Trophies");  // or batteries, in a league
  Engine::Ref<CurrencyView> _coins = Child("Coins");
};

}  // namespace Glintara::Views::Game
