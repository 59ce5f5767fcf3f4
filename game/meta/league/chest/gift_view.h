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

  /// Flies from there to its place within its parent, where it can be looked at before it settles.
  Engine::Tween Rise(Engine::Vector2 from, Engine::Vector2 place);
  /// To what the player has of it already.
  void FlyOff() const;

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Data::RewardData _reward;
  Engine::Ref<Engine::Image> _icon;
  Engine::Ref<Engine::Text> _amount;
  Engine::Ref<Engine::Image> _glow;
  Engine::Ref<Engine::Object> _way;  // which it came, with the trail
  Engine::Ref<Engine::Image> _trail;
};

}  // namespace Glintara::Views::League
