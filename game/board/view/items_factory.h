#pragma once

#include <optional>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/pool.h"
#include "engine/stage/objects/template.h"
#include "game/board/view/item.h"

namespace Glintara::Views::Game {

/// Makes items, and keeps those that are no longer needed for later.
class ItemsFactory final : public Engine::Component {
 public:
  Item& Get(Core::Match3::EItemType item_type, Engine::Vector2 position);
  void Release(Item& item) { _pool->Return(item); }

 protected:
  void OnCreate() override;

 private:
  Engine::Template _item = Child("Item");
  std::optional<Engine::Pool<Item>> _pool;
};

}  // namespace Glintara::Views::Game
