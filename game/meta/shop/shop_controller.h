#pragma once

#include <vector>

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/pages.h"
#include "game/meta/shop/shop_item_view.h"

namespace Glintara::Views::Shop {

/// Sells coins and bundles for money, on a page of the lobby or in a popup. A sale has a look of
/// its own.
class ShopController final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnCreate() override;
  void OnEnable() override;

 private:
  void SetSaleState();
  void Fill();
  void Add(const ShopItem& item, const Engine::Template& kind, Engine::Object& parent);
  void AddDot(int page);
  void ScrollToPage(int page);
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
  /// What only a sale shows: behind the goods, and above them.
  Engine::Ref<Engine::Object> _sale_panel;
  Engine::Ref<Engine::Object> _sale_awning;
};

}  // namespace Glintara::Views::Shop
