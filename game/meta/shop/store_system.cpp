/*
 * Picks the products for the player's episode and follows a purchase from its request to its end.
 * Purchase files a wait under the id of the request, and whoever calls EndWait first settles it:
 * Take with what was bought, the purchaser's result with a message, or the player who leaves with
 * an empty sale. When Take finds no wait, it tracks the purchase and lets the coins fly itself.
 * News from the purchaser only goes to the log.
 */
#include "game/meta/shop/store_system.h"

#include <algorithm>
#include <ranges>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "game/flights/flight_target.h"
#include "game/meta/shop/shop_item.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/connection_handler.h"
#include "game/tracking/purchase_tracking_helper.h"

namespace Glintara::Systems::Store {

using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;
using Qorvel::Payments::CompletedPurchase;
using Qorvel::Payments::PurchaseEnd;
using Qorvel::Payments::PurchaseNews;
using Qtr::Systems::Logging::QtrLogger;

namespace {

const char* MessageAfter(const Qorvel::Payments::PurchaseResult& end) {
  using Qorvel::Payments::PurchaseError;
  constexpr auto Pending = "Lobby/purchase_pending";
  if (end.IsSuccessful()) {
    // A cancelled purchase has to arrive as a success to stay without a message, since every error
    // gets one below.
    return end.SuccessValue() == PurchaseEnd::Pending ? Pending : nullptr;
  }
  switch (end.ErrorValue()) {
    case PurchaseError::NotInitialized:
      return "Lobby/purchase_no_store";
    case PurchaseError::PurchaseAlreadyInProgress:
      return Pending;
    case PurchaseError::ReceiptValidationError:
    case PurchaseError::FinishRetryExceeded:
      return "Lobby/purchase_unconfirmed";
    case PurchaseError::GooglePlayVersionTooOld:
      return "Lobby/purchase_old_store";
    default:
      return "Lobby/purchase_fail";
  }
}

void LogNews(const PurchaseNews& news) {
  using enum Qorvel::Payments::TransactionState;
  const auto log = [&](const char* event) {
    QtrLogger::Info(Format("[StoreController]::{0}: {1} | ProductId: {2}", event, news.ToString(),
                           news.ProductId));
  };
  switch (news.State) {
    case Failed:
      QtrLogger::Error("[StoreController]::IAP try failed " + news.Message);
      return log("OnPurchaseFailed");
    case Cancelled:
      return log("OnPurchaseCancelled");
    case Warning:
      return log("OnPurchaseWarningOccurred");
    case Pending:
      return log("OnPurchasePending");
    case PendingApproval:
      return log("OnPurchasePendingApprovalOccurred");
    case Restored:
      return QtrLogger::Info(news.Restored ? "[StoreController]::CreateReclaimSuccessDialog"
                                           : "[StoreController]::CreateReclaimFailureDialog");
    case Unknown:
    // Take and LogFinish write about completed purchases, so a line here would be a second one.
    case Completed:
      return;
  }
}

void LogFinish(const CompletedPurchase& purchase, const Qorvel::Core::Util::Result<>& finished) {
  const std::string facts =
      Format("TransactionId: {0} | ProductId: {1}", purchase.TransactionId, purchase.ProductId);
  if (finished.IsSuccessful()) {
    QtrLogger::Info("[StoreController]::OnPurchaseCompleted: Transaction is successful. " + facts);
  } else {
    QtrLogger::Error("[StoreController]::OnPurchaseCompleted: Transaction is NOT successful! " +
                     facts);
  }
}

/// Buyers who have just signed in are about to see the login, and then a lobby of their own.
Engine::Task<> FlyCoins(std::string payer) {
  // The payer is taken by value because the coroutine outlives the purchase that Take was given.
  constexpr auto Coin = Config::EEffectType::Coin;
  co_await Engine::Delay(1s);
  // Waits without a limit until there is something on the screen for coins to fly to.
  co_await Engine::Until([] { return Views::FlightTarget::NewestOf(Coin) != nullptr; });
  const Qorvel::Payments::InAppPurchaser* purchaser =
      Engine::current<Qorvel::Payments::InAppPurchaser>;
  // The purchaser is looked up only after the waits, as it may be gone by then, or another player
  // may be here. Neither should see these coins.
  if (!purchaser || !purchaser->IsHere(payer)) co_return;
  SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(Coin, {});
}

}  // namespace

StoreSystem::StoreSystem(Qorvel::Payments::InAppPurchaser& purchaser)
    : _purchaser(purchaser),
      _taking(purchaser.OnPurchaseCompleted(
          [this](const CompletedPurchase& purchase) { Take(purchase); })),
      _hearing(purchaser.OnPurchaseNews(LogNews)),
      _speaking(
          Engine::Texts::Current().OnLanguageChanged([&purchaser] { purchaser.FetchProducts(); })) {
}

void StoreSystem::Take(const CompletedPurchase& purchase) {
  // Comes before EndWait, so that ExtractPurchasedItem already knows the product when the waiting
  // code goes on.
  CachePurchasedItem(purchase.Item);
  QtrLogger::Info(purchase.Item ? "[StoreController]::CreatePurchaseSuccessDialog: ProductId: " +
                                      purchase.Item->ProductId
                                : "[StoreController]::CreateUnknownPurchaseSuccessDialog");
  // The purchase is copied, because finishing may take longer than this call. The player's wait
  // doesn't depend on it.
  _purchaser.FinishTransaction(purchase.TransactionId).Then([purchase](const auto& finishing) {
    if (finishing.IsDone()) LogFinish(purchase, finishing.Result());
  });
  if (EndWait(purchase.RequestId, {.Bought = purchase})) return;
  // Nobody waits for this purchase any longer, maybe because somebody had to approve it first. So
  // its coins don't fly from a product in the shop.
  Tracking::PurchaseTrackingHelper::Purchase(false, purchase);
  if (purchase.Item && Views::Shop::HasCoins(*purchase.Item)) FlyCoins(purchase.Payer);
}

std::vector<StoreSystem::PurchasableItem> StoreSystem::Offer(std::string_view tag) const {
  const std::string episode = "ep" + std::to_string(Data::UserDataModel::Current().EpisodeIndex());
  // A multimap, so that two products at the same price both stay; they keep the purchaser's order.
  std::multimap<Qorvel::Core::Util::Decimal, PurchasableItem> by_price;
  for (const PurchasableItem& item : _purchaser.PurchasableItems()) {
    const auto has = [&tags = item.Tags](std::string_view needed) {
      return std::ranges::find(tags, needed) != tags.end();
    };
    // All three tags are needed: in episode 1 a pack of coins must have "live", "ep1" and "coin".
    if (has("live") && has(episode) && has(tag)) by_price.emplace(item.PriceAmount, item);
  }
  const auto items = by_price | std::views::values;
  return {items.begin(), items.end()};
}

void StoreSystem::CatchUpOnPrices() {
  if (_purchaser.Items().Status() != Qorvel::Payments::PurchasableItemsStatus::Successful) {
    _purchaser.FetchProducts();
  }
}

Engine::Task<Sale> StoreSystem::Purchase(PurchasableItem item, const Engine::Task<bool>& has_left) {
  Qorvel::Payments::PurchaseRequest request(item);
  const std::string id = request.RequestId;
  // The wait is filed before the purchaser hears of the request, so that even an immediate answer
  // finds it.
  const auto sale = _awaited[id].Task();
  const auto end_wait = [this, id](const Sale& end) {
    // Compares only the pointer, since the callbacks can come when this object no longer exists.
    // No member may be used before this check.
    const bool has_ended = Engine::current<StoreSystem> != this;  // the game, meanwhile
    if (has_ended) return;
    // A login is renewed only for a failure that somebody still waits for. If it had expired, the
    // sale ends without a message, because the player is about to see the login instead.
    const bool has_failed = end.Message && _awaited.contains(id);
    EndWait(id, has_failed && LogInAnewIfExpired() ? Sale() : end);
  };
  QtrLogger::Info("[StoreController]::PurchaseItem: Attempting to purchase " + item.ProductCode);
  // A successful result carries no product, so Take has to run before it for the sale to have one.
  // This call then finds no wait and changes nothing.
  _purchaser.Purchase(std::move(request)).Then([end_wait](const auto& purchase) {
    if (purchase.IsDone()) end_wait({.Message = MessageAfter(purchase.Result())});
  });
  has_left.Then([end_wait](const auto& leaving) {
    if (leaving.IsDone() && leaving.Result()) end_wait({});
  });
  return sale;
}

bool StoreSystem::EndWait(const std::string& request_id, Sale sale) {
  // The entry is taken out before the result is set, so code that goes on at once can't meet it
  // again, and a later call for the same id returns false.
  const auto awaited = _awaited.extract(request_id);
  return awaited && awaited.mapped().SetResult(std::move(sale));
}

}  // namespace Glintara::Systems::Store
