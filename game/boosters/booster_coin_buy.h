#pragma once

#include <string>
#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/protocol/web/booster_response.h"

namespace Glintara::Views::Popup {

/// "Popup - Booster Coin Buy" sells a booster for coins, alone or in a pack. It closes when the
/// game server has told what the player has now.
class BoosterCoinBuy final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const Data::Booster& booster);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;
  void OnStart() override;

 private:
  struct Pack {
    std::vector<Engine::Ref<Engine::Image>> Pictures;
    Engine::Ref<Engine::Text> Count;
    Engine::Ref<Engine::Text> Price;
    Engine::Ref<Engine::Button> Buy;
  };

  void Offer(const Pack& pack, int count, int price);
  void SlideBalance(bool comes_in);
  Engine::Task<> Buy(int count, int price);
  void SetBuyable(bool is_buyable);
  void TakeBought();

  Data::Booster _booster;
  int _count = 0;  // how many of this booster the player has
  int _price = 0;
  int _pack_price = 0;

  Engine::Ref<Engine::Object> _balance = Child("Balance");
  Engine::Ref<Engine::Object> _panel = Child("Panel");
  Engine::Vector2 _size_without_packs;
  Engine::Ref<Engine::Text> _title = Child("Title");
  Engine::Ref<Engine::Text> _info = Child("Info");
  Engine::Ref<Engine::Image> _light = Child("Light");
  Engine::Ref<Engine::Image> _picture = Child("Picture");
  Engine::Ref<Engine::Text> _amount = Child("Amount");
  Engine::Ref<Engine::Object> _endless = Child("Endless");
  Engine::Ref<Engine::Object> _packs = Child("Packs");
  Pack _one{Child("One/Pictures"), Child("One/Count"), Child("One/Buy/Text"), Child("One/Buy")};
  Pack _several{Child("Several/Pictures"), Child("Several/Count"), Child("Several/Buy/Text"),
                Child("Several/Buy")};
};

}  // namespace Glintara::Views::Popup
