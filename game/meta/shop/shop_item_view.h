#pragma once

#include <functional>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/button.h"
#include "game/meta/shop/shop_item.h"

namespace Glintara::Views::Shop {

/// A pack of coins, or a bundle, with its price on the button.
class ShopItemView final : public Engine::Component {
 public:
  /// Call this only once.
  void Show(const ShopItem& item);

  const Qorvel::Payments::PurchasableItem& Item() const { return _item; }
  /// Where the picture of the product is in the world.
  Engine::Vector2 Place() const { return _picture->Owner().Position(); }
  /// The button can't be tapped again until the purchase has ended.
  Engine::Handle OnBuy(std::function<Engine::Task<>()> action) {
    return _buy->OnClickUntilDone(std::move(action));
  }

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Qorvel::Payments::PurchasableItem _item;

  Engine::Ref<Engine::Image> _picture = Child("Picture");
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Object> _contents;  // of bundles
  Engine::Template _content;
  Engine::Ref<Engine::Text> _price = Child("Price");
  Engine::Ref<Engine::Button> _buy = Child("Buy");
};

}  // namespace Glintara::Views::Shop
