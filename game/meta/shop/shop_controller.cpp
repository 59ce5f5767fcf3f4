#include "game/meta/shop/shop_controller.h"

#include <utility>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"
#include "game/meta/shop/store_system.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/tracking/purchase_tracking_helper.h"

namespace Glintara::Views::Shop {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Popup::InfoPopup;
using Qorvel::Payments::PurchasableItem;
using Systems::Store::StoreSystem;

const LayoutTag<ShopController> Tag("ShopController");

namespace {

Task<Ref<InfoPopup>> ShowPurchaseRuns() {
  auto& texts = Texts::Current();
  return Qtr::Popups::PopupSystem::Current().ShowPopup<InfoPopup>(
      "Popup - Info",
      Popup::InfoPopupData{.Title = texts.Get("Lobby/purchase"),
                           .Description = texts.Get("Lobby/purchase_process"),
                           .HasCloseButton = false,
                           .Sign = Popup::InfoSign::Waiting},
      {.IsStacking = true, .KeepPrevious = true}, Qtr::Popups::EPopupPriority::High);
}

/// What has been bought flies to the player's others, and then the lobby shows the boosters.
Task<> Deliver(Data::Reward goods, Vector2 from) {
  if (goods.CoinAward > 0) {
    SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(EEffectType::Coin, from);
  }
  if (goods.BoosterRewards.empty()) co_return;
  for (const Data::BoosterReward& booster : goods.BoosterRewards) {
    SignalBus::Get<Config::PlayBoosterAnimationSignal>().Emit(
        Data::BoostersModel::Current().GetBoosterData(booster.BoosterType).Image, from);
  }
  co_await Delay(1s);
  SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::Boosters);
}

/// `from` is where the product lies.
Task<> Buy(PurchasableItem item, Vector2 from, bool is_popup) {
  const Ref<InfoPopup> box = co_await ShowPurchaseRuns();
  const auto purchase = co_await StoreSystem::Current().Purchase(item);
  if (box) co_await box->Dismiss();  // so that what was bought is seen
  if (!purchase) co_return;
  Tracking::PurchaseTrackingHelper::Purchase(is_popup, *purchase);
  Deliver(GoodsOf(item), from);
}

}  // namespace

void ShopController::Bind(Fields& fields) {
  fields.Value("popup", _is_popup);
  fields.Child("Bundles", _bundles);
  fields.Child("Bundle", _bundle);
  fields.Child("Dots", _dots);
  fields.Child("Dot", _dot);
  fields.Child("Content", _coins);
  fields.Child("CoinPack", _coin_pack);
}

/// The products are there before they are seen, so that their pictures can be made in time.
void ShopController::OnCreate() {
  Fill();
  UntilDestroyed() += StoreSystem::Current().OnOfferChange([this] { Fill(); });
  UntilDestroyed() += Texts::Current().OnLanguageChanged([this] { Fill(); });
  UntilDestroyed() += _bundles->OnSwipe([this](int page) { LightDot(page); });
}

void ShopController::Fill() {
  const auto& store = StoreSystem::Current();
  auto bundles = ShowBundles(store.GetPurchasableBundleProducts());
  auto coins = ShowCoins(store.GetPurchasableCoinProducts());
  // Most updates change nothing, and a finger may lie on a button.
  if (bundles == _bundles_on_sale && coins == _coins_on_sale) return;
  _bundles_on_sale = std::move(bundles);
  _coins_on_sale = std::move(coins);

  for (const Object* shelf : {&_bundles->Owner(), &*_dots, &*_coins}) {
    while (!shelf->Children().empty()) shelf->Children().back()->DestroyNow();
  }
  for (const ShopItem& bundle : _bundles_on_sale) {
    Add(bundle, _bundle, _bundles->Owner());
    _dot.Make(*_dots);
  }
  for (const ShopItem& pack : _coins_on_sale) Add(pack, _coin_pack, *_coins);
  LightDot(_bundles->Page());
}

void ShopController::Add(const ShopItem& item, const Template& kind, Object& parent) {
  auto& view = *kind.Make(parent).Get<ShopItemView>();
  view.Show(item);
  const auto buy = [&view, is_popup = _is_popup] {
    return Buy(view.Item(), view.Place(), is_popup);
  };
  view.OnBuy(buy).Release();  // it goes with the view, when there are other items
}

void ShopController::LightDot(int page) {
  for (int i = 0; Object * dot : _dots->Children()) {
    dot->Get<Image>()->SetPicture(i++ == page ? "page_dot_on" : "page_dot_off");
  }
}

}  // namespace Glintara::Views::Shop
