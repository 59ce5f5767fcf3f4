/*
 * Fills a popup with a booster's picture, stock and two offers, and orders over the web when a buy
 * button is clicked. `SetData` has to run before a click, since it stores the booster, the count
 * and the prices that later steps use. A successful order doesn't close the popup itself:
 * `TakeBought` does so when a user info signal arrives and the model's count differs from the
 * stored one.
 */
#include "game/boosters/booster_coin_buy.h"

#include <cmath>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "framework/screens/popup_system.h"
#include "framework/web/web_service.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoostersModel;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<BoosterCoinBuy> Tag("BoosterCoinBuy");

namespace {

/// Only says whether it went well.
struct BuyBoosterWithCoinResponse {
  // Nothing is read from the body of the answer, as `Order` needs only its success.
  static void Members(auto&, auto&&) {}
};

/// False when the server refuses, or doesn't answer.
Task<bool> Order(Data::BuyBoosterWithCoinRequest request) {
  const auto answer = co_await Qtr::Web::WebService::Current().Post<BuyBoosterWithCoinResponse>(
      "booster/buy-with-coin", request);
  co_return answer.IsSuccessful();
}

}  // namespace

void BoosterCoinBuy::Bind(Fields& fields) {
  fields.Value("size-without-packs", _size_without_packs);
}

void BoosterCoinBuy::SetData(const Data::Booster& booster) {
  const auto& model = BoostersModel::Current();
  _booster = booster;
  // `TakeBought` compares the model with this number to find out whether the purchase has arrived.
  _count = model.GetBoosterCount(_booster.Id);
  const auto view = model.GetBoosterData(_booster.Id);
  _title->SetText(Qtr::Utils::TextUtils::InCapitals(view.Title));
  _info->SetText(view.Info);
  _picture->SetPicture(view.Image);
  _light->SetPicture(view.Slot);
  _amount->SetText(_booster.IsDefault ? "" : std::to_string(_count));
  _endless->SetActive(_booster.IsDefault);
  _packs->SetActive(!_booster.IsDefault);
  if (_booster.IsDefault) _panel->SetSize(_size_without_packs);

  _price = _booster.CoinPrice;
  // Rounded to whole coins: a price of 25 with a factor of 4.5 makes 112.5, which the default
  // rounding mode turns into the even 112. The result is kept, so the price shown is also the one
  // compared with the player's coins.
  _pack_price = static_cast<int>(
      std::nearbyint(model.ShopPriceFactor() * static_cast<float>(_booster.CoinPrice)));
  Offer(_one, 1, _price);
  Offer(_several, model.ShopCountFactor(), _pack_price);
}

void BoosterCoinBuy::Offer(const Pack& pack, int count, int price) {
  for (const Ref<Image>& picture : pack.Pictures) {
    picture->SetPicture(BoostersModel::Current().GetBoosterData(_booster.Id).Image);
  }
  pack.Count->SetText("+" + std::to_string(count));
  pack.Price->SetText(Qtr::Utils::TextUtils::FormatCount(price));
}

void BoosterCoinBuy::OnEnable() {
  // The balance has to leave before the popup is dismissed, so it starts from the earlier event.
  UntilDisabled() += OnPreDismiss([this](auto&) { SlideBalance(false); });
  UntilDisabled() += _one.Buy->OnClick([this] { Buy(1, _price); });
  UntilDisabled() += _several.Buy->OnClick(
      [this] { Buy(BoostersModel::Current().ShopCountFactor(), _pack_price); });
  UntilDisabled() += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
      [this](const auto&) { TakeBought(); });
}

void BoosterCoinBuy::OnStart() {
  SlideBalance(true);
}

void BoosterCoinBuy::SlideBalance(bool comes_in) {
  SignalBus::Get<Config::BoosterBuyToggle>().Emit(comes_in);
  _balance->SetActive(true);
  const Vector2 outside = Drawing::Outside(*_balance, {0, 1});
  // Coming in, the balance is first put outside, so that the tween has a way to go to its anchored
  // height of 0. Going out, it starts from where it is, even if it hasn't fully arrived.
  if (comes_in) _balance->SetPosition(outside);
  const Tween slide =
      comes_in ? Tween::MoveAnchoredY(*_balance, 0, 0.25s) : Tween::Move(*_balance, outside, 0.25s);
  slide.SetEase(Ease::OutCubic);
}

/// Opens the shop instead when the player has too few coins.
Task<> BoosterCoinBuy::Buy(int count, int price) {
  // A player with exactly the price may buy. This check spares an order that the coins can't
  // cover, but the server still decides.
  if (Data::UserDataModel::Current().Coins() < price) {
    co_await Qtr::Popups::PopupSystem::Current().ShowPopup<PopupBase>("Popup - Shop",
                                                                      Qtr::Popups::Replacing);
    co_return;
  }
  // Both buttons are off while the order runs, so that a second click can't buy again. They come
  // back only after a failure; after a success they stay off until the popup closes.
  SetBuyable(false);
  const bool is_bought = co_await Order({.BoosterId = _booster.Id, .Amount = count});
  if (is_bought) co_return;  // the game server's next message closes the popup
  SetBuyable(true);
  ShowSorry("Boosters/not_bought");
}

void BoosterCoinBuy::SetBuyable(bool is_buyable) {
  _one.Buy->SetInteractable(is_buyable);
  _several.Buy->SetInteractable(is_buyable);
}

void BoosterCoinBuy::TakeBought() {
  auto& model = BoostersModel::Current();
  const auto id = _booster.Id;
  // The signal may come without a change to this booster. With a stored count of 3, the popup
  // stays open as long as the model still says 3.
  if (model.GetBoosterCount(id) == _count) return;
  _count = model.GetBoosterCount(id);
  _amount->SetText(std::to_string(_count));
  // What was just bought is also selected in the model, before the popup closes.
  model.Select(id);
  Dismiss();
}

}  // namespace Glintara::Views::Popup
