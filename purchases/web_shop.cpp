/*
 * Turns what the shop does into requests to the payments service and its JSON answers into typed
 * results. A call builds a body or a query, hands it to the shared `_client`, and checks the reply
 * for failure before it reads a field of it. FetchUnconsumed and Consume belong together: the ids
 * that the first returns are what the second takes. Link sends nothing and only writes an address
 * from the settings and the session. Between calls the shop keeps no state but the pointer to its
 * client.
 */
#include "purchases/web_shop.h"

#include <algorithm>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/text/http_utility.h"
#include "core/text/text.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;
namespace HttpUtility = Core::Util::HttpUtility;

namespace {

/// A product as the payments service writes it.
struct ServiceProduct {
  StoreProduct Product;

  // Serves both directions: FetchProducts reads products through this list and
  // FetchCatalogProducts writes them, so another key here changes an answer and a request at once.
  static void Members(auto& r, auto&& member) {
    member("name", r.Product.Name);
    member("description", r.Product.Description);
    member("display_price", r.Product.DisplayPrice);
    member("price_amount", r.Product.PriceAmount);
    member("currency", r.Product.Currency);
    member("product_id", r.Product.ProductId);
  }
};

JsonObject Describe(const WebPurchase& purchase) {
  // A card that is saved already isn't saved again, so `save_card` is true only for a new one.
  JsonObject body{{"product_id", purchase.ProductId},
                  {"request_id", purchase.RequestId},
                  {"save_card", purchase.ShouldSaveCard && !purchase.IsUsingSavedCard},
                  {"vendor", purchase.Vendor}};
  // The same Id travels under one of three keys. For "BRAINTREE" it is `braintree_nonce`; for the
  // others it is `card_to_charge` with a saved card and `payment_source_id` with a new one.
  if (purchase.Vendor == "BRAINTREE") {
    body["braintree_nonce"] = purchase.Id;
  } else {
    body[purchase.IsUsingSavedCard ? "card_to_charge" : "payment_source_id"] = purchase.Id;
    // Only these two vendors send the intent; for others an IntentId is ignored, even if it is
    // set.
    if (purchase.Vendor == "APPLE_PAY_STRIPE" || purchase.Vendor == "GOOGLE_WALLET_STRIPE") {
      body["payment_intent_id"] = purchase.IntentId;
    }
  }
  if (!purchase.Email.empty()) body["receipt_email"] = purchase.Email;
  // Metadata that is present but empty is still sent; only nullopt leaves the key out.
  if (purchase.Metadata) body["metadata"] = *purchase.Metadata;
  return body;
}

/// The value of `key` in the query of an address. Empty when there is none.
std::string Asked(const std::string& address, std::string_view key) {
  // The first match wins, and a key without a value gives the same result as a missing key. The
  // value is decoded because Link encodes it anew: `a%20b` becomes `a b` here and `a+b` in the
  // link.
  const auto query = Core::Util::UriUtils::GetQueryInfoList(address);
  if (!query) return "";
  for (const auto& [name, value] : *query) {
    if (name == key) return HttpUtility::UrlDecode(value);
  }
  return "";
}

}  // namespace

Store::Products WebShop::FetchProducts(std::vector<std::string> ids, std::string currency,
                                       std::string locale) const {
  // The coroutine's own pointer keeps the client alive during the wait. Nothing below uses `this`,
  // so the shop itself may be gone by then.
  const auto client = _client;
  co_await client->WaitForReady();
  JsonObject body{{"product_ids", JsonArray(ids.begin(), ids.end())},
                  {"locale", std::move(locale)},
                  {"currency", std::move(currency)},
                  {"device", client->Device()}};
  if (!client->Settings().GameSkuLabel.empty()) body["game_sku"] = client->Settings().GameSku();
  const auto reply = co_await client->Send(client->Post("products", body));
  if (!reply.IsSuccessful()) {
    co_return Fail(StoreProductsError::InvalidResponse, {}, reply.ErrorInfo());
  }
  // A missing list is a failure, so that it can't be taken for a shop with nothing to sell.
  if (!reply.SuccessValue().Find("products")) {
    co_return Fail(StoreProductsError::InvalidResponse, "The answer has no products.");
  }
  std::vector<StoreProduct> products;
  for (const JsonObject& one : reply.SuccessValue().GetList<JsonObject>("products")) {
    products.push_back(FromObject<ServiceProduct>(one).Product);
  }
  co_return products;
}

Task<CatalogResult> WebShop::FetchCatalogProducts(const std::vector<StoreProduct>& products) const {
  JsonArray written;
  for (const StoreProduct& product : products) {
    // ToJson gives text, which has to be parsed again: put in as it is, each product would travel
    // as a quoted string instead of an object.
    written.push_back(Core::JsonUtil::Json::Deserialize(ToJson(ServiceProduct{product})));
  }
  const auto reply = co_await _client->Ask(_client->Post("products/" + _client->Settings().Store,
                                                         {{"store_products", std::move(written)}}));
  if (!reply.IsSuccessful()) {
    co_return Fail(CatalogError::RequestFailed, "Request failed", reply.ErrorInfo());
  }
  // The time is taken after the answer has come, not when it was asked for. Entries that aren't
  // valid are left out without an error, so the catalog may be shorter than the answer.
  Catalog catalog{.Time = Core::Util::TimeUtil::CurrentDateTime()};
  for (const JsonObject& one : reply.ResponseValue().GetList<JsonObject>("catalog")) {
    auto product = FromObject<CatalogProduct>(one);
    if (product.IsValid()) catalog.Products.push_back(std::move(product));
  }
  co_return catalog;
}

Task<Result<WebPurchaseAnswer, std::string>> WebShop::Buy(const WebPurchase& purchase) const {
  JsonObject body = Describe(purchase);
  body["device"] = _client->Device();
  body["client_id"] = _client->ClientId();
  const auto reply = co_await _client->Ask(_client->Post("purchases", body));
  if (!reply.IsSuccessful()) {
    // With a response the message is its text, which may be empty; "Unknown" stands for no
    // response at all.
    const auto& response = reply.Response();
    co_return Fail(response ? response->Text().value_or("") : "Unknown", {}, reply.ErrorInfo());
  }
  // The status goes along because a success needn't be the end: with 201 or 202 the payment still
  // waits for something.
  co_return WebPurchaseAnswer{reply.Response()->Status(), reply.ResponseValue()};
}

Task<Result<std::vector<UnconsumedTransaction>, FetchUnconsumedError>> WebShop::FetchUnconsumed(
    const std::string& token) const {
  // Ends before anything is sent.
  if (!_client->HasUserAuth()) co_return Fail(FetchUnconsumedError::NoUserAuth);
  const std::string store = _client->Settings().Store;
  std::string resource = "transactions/unconsumed?store=" + store;
  if (!token.empty()) resource += "&token=" + token;
  const auto reply = co_await _client->Ask(_client->Get(resource));
  // Has to come before the general check, so that a 403 is reported as an unsupported store and
  // not as a failed request.
  if (reply.Response() && reply.Response()->Status() == 403) {
    reply.DiscardErrors();
    co_return Fail(FetchUnconsumedError::UnsupportedStore,
                   "FetchUnconsumed Unsupported Store - " + store);
  }
  if (!reply.IsSuccessful()) {
    co_return Fail(FetchUnconsumedError::RequestFailed, "FetchUnconsumed Task Unsuccessful",
                   reply.ErrorInfo());
  }
  // An empty array is a success with no transactions; only a missing one is an error.
  if (!reply.ResponseValue().Find<JsonArray>("transactions")) {
    co_return Fail(FetchUnconsumedError::EmptyResponse,
                   "FetchUnconsumed Response missing transactions");
  }
  std::vector<UnconsumedTransaction> transactions;
  for (const JsonObject& one : reply.ResponseValue().GetList<JsonObject>("transactions")) {
    auto transaction = FromObject<UnconsumedTransaction>(one);
    // An entry without its id, dates or product is dropped, since Consume would have nothing to
    // name it by or the game nothing to deliver.
    if (transaction.IsValid()) transactions.push_back(std::move(transaction));
  }
  co_return transactions;
}

Task<ConsumeResult> WebShop::Consume(const std::string& transaction_id, bool include_store) const {
  // The store is an extra segment of the path. For a store `s` and an id `t1` the path is
  // `transactions/unconsumed/s/t1/consume`, otherwise `transactions/unconsumed/t1/consume`.
  const std::string store = include_store ? '/' + _client->Settings().Store : "";
  const auto result = static_cast<ConsumeResult>(co_await _client->AskForStatus(
      _client->Post(Format("transactions/unconsumed{0}/{1}/consume", store,
                           HttpUtility::UrlEncode(transaction_id)),
                    {})));
  // The enum's values are HTTP statuses, so the cast can yield one that has no name. A 404, for
  // example, becomes Failed here, and callers only meet the four named results.
  const bool is_known = result == ConsumeResult::Successful ||
                        result == ConsumeResult::Unfulfilled || result == ConsumeResult::BadRequest;
  co_return is_known ? result : ConsumeResult::Failed;
}

WebShop::Reply<std::vector<WebStoreCardInfo>> WebShop::DeleteSavedCards(
    const std::vector<std::string>& ids) const {
  // A failure returns from here at once. With no ids nothing is deleted, and the answer still
  // lists the active cards.
  const JsonObject reply = CO_TRY(co_await _client->Send(
      _client->Post("cards", {{"cards_to_delete", JsonArray(ids.begin(), ids.end())}})));
  std::vector<WebStoreCardInfo> cards;
  for (const JsonObject& card : reply.GetList<JsonObject>("active_cards")) {
    cards.push_back(FromObject<WebStoreCardInfo>(card));
  }
  co_return cards;
}

WebShop::Reply<JsonObject> WebShop::FetchConfig() const {
  return _client->Send(_client->Get("config?store=" + _client->Settings().Store));
}

WebShop::Reply<CountryOfPurchase> WebShop::FetchCountry(
    std::string currency, const std::string& preferred_country) const {
  // Copied, not moved: the currency is needed again below when the answer names none.
  JsonObject body{{"currency", currency}};
  if (!preferred_country.empty()) body["country"] = preferred_country;
  const JsonObject reply =
      CO_TRY(co_await _client->Send(_client->Post("getCountryOfPurchase", body)));
  auto place = FromObject<CountryOfPurchase>(reply);
  // Asked with "EUR", an answer of only `{"country":"DEU"}` gives DEU and EUR.
  if (place.Currency.empty()) place.Currency = std::move(currency);
  co_return place;
}

std::string WebShop::Link(const CountryOfPurchase& place, const std::string& deep_link) const {
  const PurchaseSettings& settings = _client->Settings();
  const auto session = _client->Session();
  // An empty string means that there is no link, so callers have to check for it.
  if (!session || settings.WebShopHost.empty()) return "";
  // Whatever is neither production nor staging gets "dev.". With the host `shop.example`, staging
  // leads to `staging.shop.example` and production to the host itself.
  const char* environment = "dev.";
  if (settings.Environment == Environment::Production) environment = "";
  if (settings.Environment == Environment::Staging) environment = "staging.";
  const auto part = [](const char* key, const std::string& value) {
    // The parentheses matter: `key + '='` would move the pointer instead of joining text. The key
    // brings its own `?` or `&`, so the part with `?` has to come first.
    return key + ('=' + HttpUtility::UrlEncode(value));
  };
  std::string link = "https://" + (environment + settings.WebShopHost) + '/' +
                     HttpUtility::UrlEncode(settings.AppId) +
                     part("?player_id", Core::ToText(session->PlayerId)) +
                     part("&locale", settings.InitialWeb.Locale);
  if (!place.Currency.empty()) link += part("&currency", place.Currency);
  if (!place.Country.empty()) link += part("&country_of_purchase", place.Country);
  // These two are written even when the deep link lacks them, then with empty values.
  link += part("&qx", Asked(deep_link, "qx")) + part("&duuid", Asked(deep_link, "duuid")) +
          part("&token", session->Token);
  return link;
}

}  // namespace Qorvel::Payments
