#pragma once

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/models/league_model.h"

namespace Glintara::Views::League {

/// A gift out of the chest.
class GiftView final : public Engine::Component {
 public:
  void Show(const Data::RewardData& reward);

  /// Flies from `from` to its `place` within its parent. On the way it stays in view for a moment.
  Engine::Tween Rise(Engine::Vector2 from, Engine::Vector2 place);
  /// Flies to the place on the screen that shows how much of it the player has.
  void FlyOff() const;

 private:
  Data::RewardData _reward;
  Engine::Ref<Engine::Image> _icon = Child("Icon");
  Engine::Ref<Engine::Text> _amount = Child("Amount");
  Engine::Ref<Engine::Image> _glow = Child("Glow");
  /// Turned in the direction of the flight, with the trail in it.
  Engine::Ref<Engine::Object> _way = Child("Way");
  Engine::Ref<Engine::Image> _trail = Child("Trail");
};

}  // namespace Glintara::Views::League
