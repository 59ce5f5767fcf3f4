#pragma once

#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// A stone or a power-up that is seen. Its object moves and grows; the picture in it keeps its own
/// small motions.
class Item final : public Engine::Component {
 public:
  Core::Match3::EItemType ItemType() const { return _item_type; }
  void SetItemType(Core::Match3::EItemType item_type);

  /// Among the items: the higher lies on top.
  void SetSortingOrder(int order);

  /// It has fallen onto something: wide and flat at first, then it settles.
  void Land();

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void Flatten(float part);

  Core::Match3::EItemType _item_type = Core::Match3::EItemType::None;
  Engine::Ref<Engine::Sprite> _picture;
  Engine::Vector2 _picture_scale;
  Engine::Tween _landing;
};

}  // namespace Glintara::Views::Game
