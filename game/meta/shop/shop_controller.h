#pragma once

#include <vector>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/pages.h"
#include "game/meta/shop/shop_item_view.h"

namespace Glintara::Views::Shop {

/// Sells coins and bundles for money, on a page of the lobby or in a popup.
class ShopController final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;

 private:
  void Fill();
  void Add(const ShopItem& item, const Engine::Template& kind, Engine::Object& parent);
  void LightDot(int page);

  bool _is_popup = false;
  std::vector<ShopItem> _bundles_on_sale;
  std::vector<ShopItem> _coins_on_sale;

  Engine::Ref<Engine::Pages> _bundles;
  Engine::Template _bundle;
  Engine::Ref<Engine::Object> _dots;
  Engine::Template _dot;
  Engine::Ref<Engine::Object> _coins;
  Engine::Template _coin_pack;
};

}  // namespace Glintara::Views::Shop
