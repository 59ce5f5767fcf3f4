#include <stop_token>
#include <utility>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/pages.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "game/meta/shop/shop_item_view.h"
#include "game/meta/shop/store_system.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/shop_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/tracking/purchase_tracking_helper.h"

namespace Glintara::Views::Shop {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Popup::InfoPopup;
using Qorvel::Payments::InAppPurchaser;
using Qorvel::Payments::PurchasableItem;
using Qtr::Systems::Logging::QtrLogger;
using Systems::Store::StoreSystem;

namespace {

Task<Ref<InfoPopup>> ShowPurchaseRuns() {
  auto& texts = Texts::Current();
  return Popup::ShowInfo({.Title = texts.Get("Lobby/purchase"),
                          .Description = texts.Get("Lobby/purchase_process"),
                          .HasCloseButton = false,
                          .Sign = Popup::InfoSign::Waiting},
                         Qtr::Popups::Above);
}

/// `arrival` is when the player gets what they want after all.
Task<> Tell(const char* message, std::stop_token arrival) {
  auto& texts = Texts::Current();
  const auto box = co_await Popup::ShowInfo(
      {.Title = texts.Get("Lobby/purchase"), .Description = texts.Get(message)}, Qtr::Popups::Above,
      std::move(arrival));
  if (box) co_await box->Closed();
}

/// Lets the coins and boosters of the product fly to their places on the screen. If it had
/// boosters, the lobby then turns to their page.
Task<> Deliver(PurchasableItem item, Vector2 from) {
  if (HasCoins(item)) {
    SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(EEffectType::Coin, from);
  }
  const BundleData bundle(item);
  if (bundle.BoosterCounts.empty()) co_return;
  for (const auto& [booster, count] : bundle.BoosterCounts) {
    SignalBus::Get<Config::PlayBoosterAnimationSignal>().Emit(
        Data::BoostersModel::Current().GetBoosterData(booster).Image, from);
  }
  co_await Delay(1s);
  SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::Boosters);
}

/// Stores may say nothing for minutes. Nobody has to watch that.
Task<> LetLeave(Ref<InfoPopup> box) {
  co_await Delay(20s);
  if (!box) co_return;
  auto& texts = Texts::Current();
  box->SetData({.Title = texts.Get("Lobby/purchase"),
                .Description = texts.Get("Lobby/purchase_pending"),
                .Sign = Popup::InfoSign::Waiting});
}

/// False when something else has closed the box, such as a message about the connection: the player
/// still wants to know how the purchase ends.
Task<bool> HasLeft(Ref<InfoPopup> box) {
  co_return co_await box->Answer() == Popup::InfoAnswer::Close;
}

/// `from` is where the product lies.
Task<> Buy(PurchasableItem item, Vector2 from, bool is_popup) {
  const Ref<InfoPopup> box = co_await ShowPurchaseRuns();
  if (!box) co_return;
  LetLeave(box);
  std::stop_source arrival;
  const Handle waiting = InAppPurchaser::Current().OnPurchaseCompleted([&](const auto& bought) {
    if (bought.ProductId == item.ProductId) arrival.request_stop();
  });
  QtrLogger::Info("[StoreController]::IAP start progress");
  const Systems::Store::Sale sale = co_await StoreSystem::Current().Purchase(item, HasLeft(box));
  if (box) co_await box->Dismiss();  // so that what was bought is seen
  if (sale.Bought) {
    QtrLogger::Info("[StoreController]::IAP succeed");
    co_await Deliver(item, from);
    co_return Tracking::PurchaseTrackingHelper::Purchase(is_popup, *sale.Bought);
  }
  QtrLogger::Info("[StoreController]::IAP complete progress");
  if (sale.Message) co_await Tell(sale.Message, arrival.get_token());
}

/// Sells coins and bundles for money, on a page of the lobby or in a popup. A sale has a look of
/// its own.
class ShopController final : public Component {
 protected:
  void Bind(Fields& fields) override { fields.Value("popup", _is_popup); }

  /// The products are there before they are seen, so that their pictures can be made in time.
  void OnCreate() override {
    Fill();
    UntilDestroyed() += StoreSystem::Current().OnOfferChange([this] { Fill(); });
    UntilDestroyed() += Texts::Current().OnLanguageChanged([this] { Fill(); });
    UntilDestroyed() += SignalBus::Get<Config::UserInfoIAPChangeSignal>().AddListener(
        [this](const auto&) { Fill(); });
    UntilDestroyed() += _bundles->OnSwipe([this](int page) { LightDot(page); });
  }

  void OnEnable() override {
    SetSaleState();
    auto& store = StoreSystem::Current();
    store.CatchUpOnPrices();
    UntilDisabled() += SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
        [&store](Config::LobbyPage page) {
          if (page == Config::LobbyPage::Shop) store.CatchUpOnPrices();
        });
  }

 private:
  void SetSaleState() {
    const bool has_sale = Data::ShopModel::Current().HasSale;
    _sale_panel->SetActive(has_sale);
    _sale_awning->SetActive(has_sale);
  }

  void Fill() {
    const auto& store = StoreSystem::Current();
    auto bundles = ShowBundles(store.GetPurchasableBundleProducts());
    auto coins = ShowCoins(store.GetPurchasableCoinProducts());
    // Keeps the buttons when nothing has changed, because a finger may be on one of them.
    if (bundles == _bundles_on_sale && coins == _coins_on_sale) return;
    _bundles_on_sale = std::move(bundles);
    _coins_on_sale = std::move(coins);

    for (const Object* shelf : {&_bundles->Owner(), &*_dots, &*_coins}) {
      while (!shelf->Children().empty()) shelf->Children().back()->DestroyNow();
    }
    for (int page = 0; const ShopItem& bundle : _bundles_on_sale) {
      Add(bundle, _bundle, _bundles->Owner());
      AddDot(page++);
    }
    for (const ShopItem& pack : _coins_on_sale) Add(pack, _coin_pack, *_coins);
    LightDot(_bundles->Page());
  }

  void Add(const ShopItem& item, const Template& kind, Object& parent) {
    auto& view = *kind.Make(parent).Get<ShopItemView>();
    view.Show(item);
    const auto buy = [&view, is_popup = _is_popup] {
      return Buy(view.Item(), view.Place(), is_popup);
    };
    view.OnBuy(buy).Release();  // ends with the view, which is replaced when the items change
  }

  void AddDot(int page) {
    auto& dot = *_dot.Make(*_dots).Get<Button>();
    dot.OnClick([this, page] { ScrollToPage(page); }).Release();  // ends with the dot
  }

  void ScrollToPage(int page) {
    _bundles->TurnTo(page, 0.7s);
    LightDot(page);
  }

  void LightDot(int page) {
    for (int i = 0; Object * dot : _dots->Children()) {
      dot->Child("Picture")->Get<Image>()->SetPicture(i++ == page ? "page_dot_on" : "page_dot_off");
    }
  }

  bool _is_popup = false;
  std::vector<ShopItem> _bundles_on_sale;
  std::vector<ShopItem> _coins_on_sale;

  Ref<Pages> _bundles = Child("Bundles");
  Template _bundle = Child("Bundle");
  Ref<Object> _dots = Child("Dots");
  Template _dot = Child("Dot");
  Ref<Object> _coins = Child("Content");
  Template _coin_pack = Child("CoinPack");
  /// What only a sale shows: behind the goods, and above them.
  Ref<Object> _sale_panel = Child("SalePanel");
  Ref<Object> _sale_awning = Child("SaleAwning");
};

const LayoutTag<ShopController> Tag("ShopController");

}  // namespace

}  // namespace Glintara::Views::Shop
