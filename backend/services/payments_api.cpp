#include "backend/services/payments_api.h"

#include <chrono>
#include <utility>

#include "backend/services/products.h"
#include "backend/services/receipts.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/text/text.h"
#include "core/values/crypto_util.h"
#include "core/values/decimal.h"
#include "core/values/string_util.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::JsonUtil::JsonArray;
using Qorvel::Core::JsonUtil::JsonObject;
namespace JsonText = Qorvel::Core::JsonUtil::Json;

namespace {

/// How long a subscription runs.
constexpr std::chrono::days Period{7};

struct WebOrder {
  std::string ProductId;
  std::string RequestId;
  std::string Card;  // a token that stands for the card
  bool SaveCard = false;

  static void Members(auto& r, auto&& member) {
    member("product_id", r.ProductId);
    member("request_id", r.RequestId);
    member("payment_source_id", r.Card);
    member("save_card", r.SaveCard);
  }
};

/// A row of the database.
struct SavedCard {
  std::string Id;
  std::string Brand;
  std::string CardNumber;

  static void Members(auto& r, auto&& member) {
    member("id", r.Id);
    member("brand", r.Brand);
    member("card_number", r.CardNumber);
  }
};

/// A row of the database.
struct WebSale {
  std::string TransactionId;
  std::string ProductId;
  std::string RequestId;
  std::string BoughtAt;

  static void Members(auto& r, auto&& member) {
    member("transaction_id", r.TransactionId);
    member("product_id", r.ProductId);
    member("request_id", r.RequestId);
    member("bought_at", r.BoughtAt);
  }
};

/// A row of the database: the answer that the buyer got.
struct Booked {
  std::string Answer;

  static void Members(auto& r, auto&& member) { member("answer", r.Answer); }
};

JsonObject Ask(const WebCall& call) {
  const auto json = JsonText::Deserialize(call.request.body);
  const auto* object = json.As<JsonObject>();
  return object ? *object : JsonObject();
}

HttpResponse Answer(const JsonObject& answer) {
  return Json(200, JsonText::Serialize(answer));
}

/// The subscription that was bought; empty if it was another product.
JsonObject ReadSubscription(const std::string& booked, int player) {
  const auto json = JsonText::Deserialize(booked);
  const auto& answer = *json.As<JsonObject>();
  const JsonObject& product = answer.GetDictionary("product");
  if (product.GetString("type") != "subscription") return {};
  const JsonObject& transaction = answer.GetDictionary("transaction");
  const std::string begin = transaction.GetString("occurred_at");
  const auto time =
      *Qorvel::Core::Util::StringUtil::TryParseInvariant<Engine::UtcTime>(std::string_view(begin));
  return {{"appId", ClientSettings::AppId},
          {"product_id", product.GetString("product_id")},
          {"original_transaction_id", transaction.GetString("transaction_identifier")},
          {"playerId", std::to_string(player)},
          {"started_at", begin},
          {"created_at", begin},
          {"expires_at", Engine::TimeText(time + Period, "%Y-%m-%dT%H:%M:%SZ")}};
}

}  // namespace

void PaymentsApi::AddTo(Router& router) {
  const auto on = [&](const char* method, const char* path, Handler handler) {
    router.On(method, std::string("/iap/v3/") + path,
              _identity.SignedIn([this, handler](const WebCall& call, int player) {
                return (this->*handler)(call, player);
              }));
  };
  on("POST", "products", &PaymentsApi::ListProducts);
  on("POST", "products/*", &PaymentsApi::MatchProducts);
  on("GET", "subscriptions/getUserSubscriptions", &PaymentsApi::ListSubscriptions);
  on("GET", "subscriptions/*/getSubscriptionIntroPriceEligible",
     &PaymentsApi::TellIntroductoryPricing);
  on("POST", "subscriptions/*/reclaim", &PaymentsApi::ReclaimSubscriptions);
  on("POST", "getCountryOfPurchase", &PaymentsApi::TellCountry);
  on("GET", "config", &PaymentsApi::TellConfig);
  on("POST", "purchases", &PaymentsApi::SellOnWeb);
  on("POST", "cards", &PaymentsApi::DeleteCards);
  on("GET", "transactions/unconsumed", &PaymentsApi::ListUnconsumed);
  on("POST", "transactions/unconsumed/*/consume", &PaymentsApi::Consume);
  on("POST", "transactions/unconsumed/*/*/consume", &PaymentsApi::Consume);
}

HttpResponse PaymentsApi::ListProducts(const WebCall& call, int) {
  JsonArray products;
  for (const std::string& id : Ask(call).GetList<std::string>("product_ids")) {
    const Product* product = FindProduct(id);
    if (!product) continue;
    const auto price = *Qorvel::Core::Util::Decimal::FromDouble(product->Dollars);
    products.push_back(JsonObject{{"product_id", id},
                                  {"name", product->Name},
                                  {"description", product->Name},
                                  {"display_price", '$' + price.ToString()},
                                  {"price_amount", price},
                                  {"currency", "USD"}});
  }
  return Answer({{"products", std::move(products)}});
}

HttpResponse PaymentsApi::MatchProducts(const WebCall& call, int) {
  JsonArray catalog;
  for (const JsonObject& sold : Ask(call).GetList<JsonObject>("store_products")) {
    const Product* product = FindProduct(sold.GetString("product_id"));
    if (product) catalog.push_back(JsonText::Deserialize(Qorvel::ToJson(*product)));
  }
  return Answer({{"catalog", std::move(catalog)}});
}

HttpResponse PaymentsApi::ListSubscriptions(const WebCall& call, int player) {
  const bool is_active = call.Parameter("active") == "True";
  JsonArray subscriptions;
  for (const Booked& booked : _world.database.Read<Booked>("purchase WHERE user_uid = ?", player)) {
    JsonObject subscription = ReadSubscription(booked.Answer, player);
    if (subscription.IsEmpty()) continue;
    const bool runs = subscription.GetString("expires_at") > _world.TimeText();
    if (runs || !is_active) subscriptions.push_back(std::move(subscription));
  }
  return Answer({{"subscriptions", std::move(subscriptions)}});
}

HttpResponse PaymentsApi::TellIntroductoryPricing(const WebCall&, int player) {
  JsonObject eligible;
  for (const Booked& booked : _world.database.Read<Booked>("purchase WHERE user_uid = ?", player)) {
    const JsonObject subscription = ReadSubscription(booked.Answer, player);
    // A player who has had the subscription before pays the full price.
    if (!subscription.IsEmpty()) eligible[subscription.GetString("product_id")] = false;
  }
  return Answer(eligible);
}

HttpResponse PaymentsApi::ReclaimSubscriptions(const WebCall& call, int player) {
  const JsonObject claim = Ask(call);
  const std::string key = _world.keys.PublicStoreKey();
  std::vector<Receipt> receipts = ReadSharedReceipt(claim.GetString("receipt"), key);
  for (const JsonObject& one : claim.GetList<JsonObject>("receipts")) {
    receipts.push_back(
        ReadSignedReceipt(one.GetString("receipt_data"), one.GetString("receipt_signature"), key)
            .value_or(Receipt()));
  }
  int found = 0;
  for (const Receipt& receipt : receipts) {
    const Product* product = FindProduct(receipt.ProductId);
    if (!product) return Json(422, "{}");
    if (product->Type != "subscription") continue;
    const auto token = Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash(receipt.PurchaseToken);
    _world.database.Run("UPDATE purchase SET user_uid = ? WHERE purchase_token_hash = ?", player,
                        token);
    ++found;
  }
  return Json(found > 0 ? 200 : 404, "{}");
}

HttpResponse PaymentsApi::TellCountry(const WebCall& call, int) {
  const JsonObject place = Ask(call);
  const std::string country = place.GetString("country");
  return Answer(
      {{"country", country.empty() ? "USA" : country}, {"currency", place.GetString("currency")}});
}

HttpResponse PaymentsApi::TellConfig(const WebCall& call, int) {
  return Answer({{"store", call.Parameter("store")}, {"vendors", JsonArray{"STRIPE"}}});
}

HttpResponse PaymentsApi::SellOnWeb(const WebCall& call, int player) {
  const auto order = call.Body<WebOrder>();
  if (!order || !FindProduct(order->ProductId) || order->RequestId.empty()) return Json(400, "{}");
  // A request that is repeated after a lost answer has the same id, and buys nothing more.
  const std::string transaction = "web." + std::to_string(player) + '.' + order->RequestId;
  _world.database.Run("INSERT OR IGNORE INTO web_purchase VALUES (?, ?, ?, ?, ?, 0)", transaction,
                      player, order->ProductId, order->RequestId, _world.TimeText());
  if (order->SaveCard && !order->Card.empty()) {
    _world.database.Run("INSERT OR IGNORE INTO saved_card VALUES (?, ?, 'Local', '0000')",
                        order->Card, player);
  }
  return Answer({{"transaction_id", transaction}});
}

HttpResponse PaymentsApi::DeleteCards(const WebCall& call, int player) {
  for (const std::string& id : Ask(call).GetList<std::string>("cards_to_delete")) {
    _world.database.Run("DELETE FROM saved_card WHERE id = ? AND user_uid = ?", id, player);
  }
  JsonArray cards;
  for (const SavedCard& card :
       _world.database.Read<SavedCard>("saved_card WHERE user_uid = ?", player)) {
    cards.push_back(JsonText::Deserialize(Qorvel::ToJson(card)));
  }
  return Answer({{"active_cards", std::move(cards)}});
}

HttpResponse PaymentsApi::ListUnconsumed(const WebCall& call, int player) {
  const std::string store = call.Parameter("store");
  // These stores know by themselves what hasn't been consumed.
  if (store == "google_play" || store == "amazon" || store == "apple") return Json(403, "{}");
  JsonArray transactions;
  for (const WebSale& sale : _world.database.Read<WebSale>(
           "web_purchase WHERE user_uid = ? AND is_consumed = 0", player)) {
    transactions.push_back(JsonObject{{"transaction_id", sale.TransactionId},
                                      {"transaction_date", sale.BoughtAt},
                                      {"purchase_request_id", sale.RequestId},
                                      {"purchase_request_date", sale.BoughtAt},
                                      {"product_id", sale.ProductId}});
  }
  return Answer({{"transactions", std::move(transactions)}});
}

HttpResponse PaymentsApi::Consume(const WebCall& call, int player) {
  const std::string& id = call.parts.back();
  const auto product = _world.database.Get<std::string>(
      "SELECT product_id FROM web_purchase WHERE transaction_id = ? AND user_uid = ? AND "
      "is_consumed = 0",
      id, player);
  if (!product) return Json(422, "{}");
  _world.database.Run("UPDATE web_purchase SET is_consumed = 1 WHERE transaction_id = ?", id);
  _world.players.Give(player, RewardOf(*FindProduct(*product)), _world.Now());
  _world.players.TellOfChange(player);
  return Json(200, "{}");
}

}  // namespace Glintara::Servers
