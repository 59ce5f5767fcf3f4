/*
 * Sets up the parts of the shop, opens the store and passes the game's calls on to them.
 * Initialize has to come first: it loads a catalog, starts opening the store and begins the
 * purchases, and calls such as Purchase and FetchProducts refuse until then. The parts share one
 * reporter, one store and the stop token of _end, with which Dispose tells them to stop. Products
 * come from _offer, purchases go through _purchases, and _web holds the web shop's currency,
 * locale and country that are passed along with each purchase.
 */
#include "purchases/in_app_purchaser.h"

#include <algorithm>
#include <utility>

#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"
#include "engine/storage/text_resource.h"
#include "purchases/retry.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

namespace {

constexpr auto NotInitialized = "InAppPurchaser was not initialized";

}  // namespace

// The members are initialized in the order in which the class declares them, so those used here by
// others, such as _end, _reporter, _store and _offer, have to be declared before their users. The
// OnOpen callback calls shared_from_this, so a shared_ptr must own the object by the time the
// store opens.
InAppPurchaser::InAppPurchaser(Parts parts, PurchaseSettings settings)
    : _parts(std::move(parts)),
      _settings(std::move(settings)),
      _reporter(std::make_shared<PurchaseReporter>(_parts.Count, _parts.Payments)),
      _store(std::make_shared<PhoneStore>(
          _parts.Store, _settings,
          [reporter = _reporter](const Taxonomy& step) {
            reporter->CountStep(step, reporter->SessionId());
          },
          [client = _parts.Payments->Client()] { return client->WaitForReady(); })),
      _offer(std::make_shared<Offer>(
          Offer::Parts{.Catalog = _parts.Catalog,
                       .Store = _store,
                       .Reporter = _reporter,
                       .Cache = Keep("IAP/cachedCatalog.json", "IAPCatalogCache"),
                       .End = _end.get_token()},
          _settings)),
      _purchases(std::make_shared<Purchases>(
          Purchases::Parts{
              .Store = _store,
              .Payments = _parts.Payments,
              .Reporter = _reporter,
              .Offer = _offer,
              .Requests = Keep("passthrough_data_repository.json", "passthrough_data_repository"),
              .OlderRequests = Keep("purchase_requests.json", "IAPPurchaseRequestsCache"),
              .End = _end.get_token()},
          _settings)),
      _store_opened(_store->OnOpen([this] { FetchIntroductoryPricing(); })),
      _subscriptions(_parts.Payments->Client()),
      _web_shop(_parts.Payments->Client()),
      _web(_settings.InitialWeb) {}

// Without Preferences the text goes to a file in Folder. The two names stand for the same data, so
// changing either one loses what players have kept there.
std::shared_ptr<KeptText> InAppPurchaser::Keep(const char* file, const char* preference) const {
  return _parts.Preferences ? KeptText::InPreferences(_parts.Preferences, preference)
                            : KeptText::InFile(_parts.Folder / file);
}

void InAppPurchaser::Dispose() {
  // The stop is requested first, so that work holding the token can see it while the purchases
  // end.
  _end.request_stop();
  _purchases->End();
}

Task<Result<>> InAppPurchaser::Initialize() {
  // A second call gets the first task, even when that has failed, so the store isn't opened twice.
  if (_initialization) return *_initialization;
  _reporter->CountStep({"initialize", "started", PackageVersion, _settings.GameVersion},
                       _reporter->SessionId());
  const bool has_own = _parts.BuiltInCatalog.has_value();
  // Loaded before the store and the catalog are asked, so there are products to start with. A
  // catalog built into the game goes before the text resource.
  _offer->Load(has_own ? _parts.BuiltInCatalog
                       : Engine::TextResource("IAP/" + _settings.GameSku()));
  _initialization = KeepOpeningStore();
  _purchases->Begin();
  _offer->Update();
  return *_initialization;
}

Task<Result<>> InAppPurchaser::KeepOpeningStore() {
  const auto self = shared_from_this();
  co_await _parts.Payments->Client()->WaitForReady();
  auto pause = _settings.StoreInit.InitialDelay;
  // The first opening isn't a retry: with MaxRetries at 3, the fourth failure ends it. The pause
  // grows by the rule in the settings.
  for (int retries = 0; !co_await _store->Open(); ++retries) {
    if (retries == _settings.StoreInit.MaxRetries) {
      _reporter->CountStep(
          {"initialize", "failed", PackageVersion, _settings.GameVersion, "Max retries"},
          _reporter->SessionId());
      co_return Fail("store initialization failed");
    }
    co_await Engine::Delay(pause, _end.get_token());
    pause = _settings.StoreInit.After(pause);
  }
  co_return Result<>::Success();
}

Task<InAppPurchaser::Update> InAppPurchaser::FetchProducts() {
  // After Dispose this refuses too, with a message of its own, though _initialization stays set.
  const bool is_over = _end.stop_requested();
  if (is_over || !_initialization) {
    co_return Fail(FetchProductsError::NotInitialized,
                   Core::Format("Unable to Fetch Products. {0}.",
                                is_over ? "IAP SDK was Disposed" : NotInitialized));
  }
  co_return co_await _offer->Update();
}

Task<PurchaseResult> InAppPurchaser::Purchase(PurchaseRequest request) {
  if (_end.stop_requested() || !_initialization) {
    return Task<PurchaseResult>::Done(Fail(
        PurchaseError::NotInitialized, _initialization ? "The game is ending." : NotInitialized));
  }
  if (request.ProductId.empty() || request.RequestId.empty()) {
    return Task<PurchaseResult>::Done(
        Fail(PurchaseError::PurchaseError, "A purchase needs a product and an id."));
  }
  // An item given by the caller is kept. Otherwise the one from the catalog is copied in, and a
  // product that isn't found there goes on without one.
  if (const auto* item = request.Item ? nullptr : Items().Find(request.ProductId)) {
    request.Item = *item;
  }
  return _purchases->Buy(std::move(request), _web);
}

Task<Result<>> InAppPurchaser::FinishTransaction(std::string transaction_id) {
  if (!_initialization) return Task<Result<>>::Done(Fail(NotInitialized));
  return _purchases->FinishTransaction(std::move(transaction_id));
}

Task<InAppPurchaser::RestoredPurchases> InAppPurchaser::RestorePurchases() {
  const auto self = shared_from_this();
  const auto restored = co_await Reclaim();
  // Told on failure too, with no list at all; an empty list means that there was nothing to
  // restore.
  _reporter->Tell({.State = TransactionState::Restored,
                   .Restored = restored.IsSuccessful() ? std::optional(restored.SuccessValue())
                                                       : std::nullopt});
  co_return restored;
}

Task<InAppPurchaser::RestoredPurchases> InAppPurchaser::Reclaim() {
  if (!_initialization) co_return Fail(NotInitialized);
  // A failure to fetch the receipts is returned at once. Only the question to the payments service
  // is repeated, with the same receipts, and it isn't asked when there are none.
  const std::vector<StorePurchase> receipts = CO_TRY(co_await _store->FetchReceipts());
  if (receipts.empty()) co_return std::vector<RestoredPurchase>();
  co_return co_await RetryUntil(
      _end.get_token(), _settings.Reclaim,
      [payments = _parts.Payments, receipts] { return payments->Reclaim(receipts); });
}

Task<> InAppPurchaser::FetchIntroductoryPricing() {
  const auto self = shared_from_this();
  const auto fetched = co_await RetryUntil(
      _end.get_token(), _settings.IntroductoryPricing,
      [subscriptions = _subscriptions] { return subscriptions.FetchIntroductoryPricing(); });
  // This runs whenever the store reports that it has opened. A failure leaves the earlier prices
  // in place.
  if (fetched.IsSuccessful()) _introductory_pricing = fetched.SuccessValue();
}

Task<InAppPurchaser::QStoreDataResult> InAppPurchaser::GetQStoreData(std::string deep_link) {
  const auto self = shared_from_this();
  if (!_initialization) co_return Fail(NotInitialized);
  if (!co_await _store->Open()) co_return Fail(_store->DescribeClosed("get_qstore_data"));
  const StoreCountry country = CO_TRY(co_await _store->FetchCountry());
  // Until the store has told its prices, they are in dollars everywhere.
  const auto has_prices = [this] { return Items().Status() == PurchasableItemsStatus::Successful; };
  // The status is tested again after the update, since that may fail, and without prices the
  // currency would be wrong.
  if (!has_prices()) co_await _offer->Update();
  if (!has_prices()) co_return Fail("FetchProducts unsuccessful. Unable to get currency.");
  QStoreData data{.Place = {country.Code, PurchasableItems()[0].Currency}};
  // The store's country may be a guess. The web shop then decides, from the currency and that
  // guess.
  if (!country.IsSure) {
    data.Place = CO_TRY(co_await _web_shop.FetchCountry(data.Place.Currency, country.Code));
  }
  if (!deep_link.empty()) data.Link = _web_shop.Link(data.Place, deep_link);
  co_return data;
}

Task<InAppPurchaser::Update> InAppPurchaser::UpdateWebCurrency(std::string currency) {
  return UpdateWeb("Currency", _web.Currency, std::move(currency));
}

Task<InAppPurchaser::Update> InAppPurchaser::UpdateWebLocale(std::string locale) {
  return UpdateWeb("Locale", _web.Locale, std::move(locale));
}

Task<InAppPurchaser::Update> InAppPurchaser::UpdateWebCountry(std::string country) {
  return UpdateWeb("Country", _web.Country, std::move(country));
}

// A refused value changes nothing. An accepted one is kept before the fetch, so it stays even if
// that fails, and the next Purchase uses it.
Task<InAppPurchaser::Update> InAppPurchaser::UpdateWeb(const char* name, std::string& kept,
                                                       std::string value) {
  // An empty value for Currency, for example, gives code=iap_update_web_currency_null_or_empty.
  const auto refuse = [name](const std::string& what, const char* reason) {
    return Fail(FetchProductsError::FetchCatalogFailed,
                Core::Format("Unable to update the {0}. code=iap_update_web_{1}_{2}", what,
                             Engine::InLowerCase(name), reason));
  };
  if (value.empty()) co_return refuse(std::string("Web Store's ") + name, "null_or_empty");
  if (_settings.IsStoreMobile()) co_return refuse("Locale for Mobile Stores", "unsupported");
  kept = std::move(value);
  co_return co_await FetchProducts();
}

// With one purchase paid, two booked and one shown, PendingSave is 1 and PendingComplete is 3,
// because a shown purchase still has to be finished in the store.
DiagnosticInfo InAppPurchaser::GetDiagnosticInfo() const {
  return {.ActiveStoreName = _settings.Store,
          .IsActiveStoreMobile = _settings.IsStoreMobile(),
          .IsStoreInitialized = _store->IsOpen(),
          .PendingSave = _purchases->Count(Stage::Paid),
          .PendingComplete = _purchases->Count(Stage::Booked) + _purchases->Count(Stage::Shown)};
}

}  // namespace Qorvel::Payments
