#pragma once

#include <string>

#include "engine/runtime/task.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/result/match_rewards.h"

namespace Glintara::Views::Game {

/// Counts up how much of one kind of reward the match has brought, first without its multipliers.
class CurrencyView final : public Engine::Component {
 public:
  /// Ends when everything is counted.
  Engine::Task<> Show(std::string picture, MatchReward reward);

  const Engine::Object& Icon() const { return _icon->Owner(); }

 private:
  /// A multiplier beside the amount: its picture, and "x3" on it.
  struct Badge {
    Engine::Ref<Engine::Object> object;
    Engine::Ref<Engine::Text> text;
  };

  void Prepare(const Badge& badge, std::int64_t multiplier);
  Engine::Task<> Multiply(const Badge& badge, std::int64_t amount, std::int64_t multiplier);
  void ShowAmount(std::int64_t amount);

  Engine::Ref<Engine::Image> _icon = Child("Icon");
  Engine::Ref<Engine::Text> _amount = Child("Amount");
  Badge _streak{Child("StreakBadge"), Child("StreakBadge/Multiplier")};
  Badge _league{Child("LeagueBadge"), Child("LeagueBadge/Multiplier")};
};

}  // namespace Glintara::Views::Game
