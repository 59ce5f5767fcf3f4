#pragma once

#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// A stone or a power-up on the screen. Animations move and scale its object; the picture in it has
/// small motions of its own.
class Item final : public Engine::Component {
 public:
  Core::Match3::EItemType ItemType() const { return _item_type; }
  void SetItemType(Core::Match3::EItemType item_type);

  /// Its place among the items: one with a higher order lies on top.
  void SetSortingOrder(int order);

  /// Gives way, as when it lands or is touched: wide and flat at first, then it settles.
  void Squash();

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Flatten(float part);

  Core::Match3::EItemType _item_type = Core::Match3::EItemType::None;
  Engine::Ref<Engine::Sprite> _picture = Child("Picture");
  Engine::Vector2 _picture_scale;
  Engine::Tween _settling;
};

}  // namespace Glintara::Views::Game
