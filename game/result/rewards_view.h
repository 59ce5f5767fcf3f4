#pragma once

#include "engine/runtime/task.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/result/currency_view.h"
#include "game/result/match_rewards.h"

namespace Glintara::Views::Game {

/// Counts what the match has brought, one after the other, and lets it fly to the player's rest.
class RewardsView final : public Engine::Component {
 public:
  Engine::Task<> Show(MatchRewards rewards);

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Text> _title;
  Engine::Ref<CurrencyView> _trophies;  // or batteries
  Engine::Ref<CurrencyView> _coins;
};

}  // namespace Glintara::Views::Game
