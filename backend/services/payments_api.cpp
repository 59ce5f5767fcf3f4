/*
 * Answers the payment requests under /iap/v3/ about products, subscriptions, saved cards and sales
 * on the web. The routes pass through SignedIn, so the handlers get the number of a known player.
 * A web sale takes two steps: SellOnWeb only records it as unconsumed, ListUnconsumed shows it,
 * and Consume marks it and gives the goods. Subscriptions are purchases in the database whose
 * product has that type; here they are read or moved to another player, but not created.
 */
#include "backend/services/payments_api.h"

#include <cstdint>
#include <utility>

#include "backend/services/products.h"
#include "backend/services/purchase.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/text/text.h"
#include "core/values/crypto_util.h"
#include "core/values/decimal.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::JsonUtil::JsonArray;
using Qorvel::Core::JsonUtil::JsonObject;
namespace JsonText = Qorvel::Core::JsonUtil::Json;

namespace {

/// How long a subscription runs, in seconds.
constexpr std::int64_t Period = 7 * 24 * 60 * 60;

struct WebOrder {
  std::string ProductId;
  // Chosen by the client and part of the transaction id, which is how a repeated order is
  // recognised.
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
  // The token that came as the order's card.
  std::string Id;
  // SellOnWeb has no real card to describe, so it writes the same brand and number for each one.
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
  // Made by SellOnWeb from the player and the request: request "ab" of player 7 becomes
  // "web.7.ab".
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

/// With these a player wants the subscriptions that another one has.
struct SubscriptionClaim : OldReceipts {
  // The fields are those of OldReceipts; only their names in the JSON are set here.
  static void Members(auto& r, auto&& member) {
    member("receipts", r.Single);
    member("receipt", r.Shared);
  }
};

// A body that holds something other than an object, such as a list, counts as an empty object, so
// the handlers see missing fields and need no test of their own. The result is a copy because
// `object` points into the local `json`.
JsonObject Ask(const WebCall& call) {
  const auto json = JsonText::Deserialize(call.request.body);
  const auto* object = json.As<JsonObject>();
  return object ? *object : JsonObject();
}

HttpResponse Answer(const JsonObject& answer) {
  return Json(200, JsonText::Serialize(answer));
}

// A purchase doesn't say what type it has, only the product does, so the rows are filtered after
// reading. Purchases of products that FindProduct no longer knows drop out too. Ended
// subscriptions stay in; callers who care must check the time.
std::vector<Purchase> SubscriptionsOf(World& world, int player) {
  auto purchases = world.database.Read<Purchase>("purchase WHERE user_uid = ?", player);
  std::erase_if(purchases, [](const Purchase& purchase) {
    const Product* product = FindProduct(purchase.ProductId);
    return !product || product->Type != "subscription";
  });
  return purchases;
}

}  // namespace

void PaymentsApi::AddTo(Router& router) {
  // The inner function is kept by the router after this call ends, so it copies the member pointer
  // instead of referring to it.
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
  on("POST", "getCountryOfPurchase", &PaymentsApi::TellCountry);
  on("GET", "config", &PaymentsApi::TellConfig);
  on("POST", "purchases", &PaymentsApi::SellOnWeb);
  on("POST", "cards", &PaymentsApi::DeleteCards);
  on("GET", "transactions/unconsumed", &PaymentsApi::ListUnconsumed);
  on("POST", "transactions/unconsumed/*/consume", &PaymentsApi::Consume);
  // Both patterns can share one handler because Consume takes the last part that a star matched as
  // the transaction id.
  on("POST", "transactions/unconsumed/*/*/consume", &PaymentsApi::Consume);
  // Not added through `on`, since its handler takes the receipts as well. They are read first,
  // without a player, and SignedIn then hands them on as its `checked` argument. A body that can't
  // be read counts as a claim without receipts.
  router.On(
      "POST", "/iap/v3/subscriptions/*/reclaim",
      [this](const WebCall& call) {
        return ReadReceipts(call.Body<SubscriptionClaim>().value_or(SubscriptionClaim()),
                            _shop.StoreKeyFor(call));
      },
      _identity.SignedIn([this](const WebCall&, int player, const auto& receipts) {
        return ReclaimSubscriptions(receipts, player);
      }));
}

HttpResponse PaymentsApi::ListProducts(const WebCall& call, int) {
  JsonArray products;
  for (const std::string& id : Ask(call).GetList<std::string>("product_ids")) {
    const Product* product = FindProduct(id);
    // Unknown ids are left out, so the answer can be shorter than the question.
    if (!product) continue;
    // The price goes out twice: as text with a dollar sign to show, and as a plain amount.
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
    // Writing the product as text and reading it back turns the record into a JSON value that the
    // array can hold, with the same field names as in the signed catalog.
    if (product) catalog.push_back(JsonText::Deserialize(Qorvel::ToJson(*product)));
  }
  return Answer({{"catalog", std::move(catalog)}});
}

HttpResponse PaymentsApi::ListSubscriptions(const WebCall& call, int player) {
  // Only this exact spelling asks for running subscriptions; with anything else, ended ones are
  // listed too.
  const bool is_active = call.Parameter("active") == "True";
  JsonArray subscriptions;
  for (const Purchase& purchase : SubscriptionsOf(_world, player)) {
    const std::int64_t end = purchase.Time + Period;
    // The end itself no longer counts as running: bought at second 1000, a subscription ends at
    // 605800 and is left out from that second on.
    if (is_active && end <= _world.Now()) continue;
    const std::string begin = TimeText(purchase.Time);
    subscriptions.push_back(JsonObject{{"appId", ClientSettings::AppId},
                                       {"product_id", purchase.ProductId},
                                       {"original_transaction_id", purchase.Transaction},
                                       {"playerId", std::to_string(player)},
                                       {"started_at", begin},
                                       {"created_at", begin},
                                       {"expires_at", TimeText(end)}});
  }
  return Answer({{"subscriptions", std::move(subscriptions)}});
}

HttpResponse PaymentsApi::TellIntroductoryPricing(const WebCall&, int player) {
  // Holds only products that the player has had, each with false, whether or not they have ended.
  // A player without any gets an empty object.
  JsonObject eligible;
  // A player who has had the subscription before pays the full price.
  for (const Purchase& purchase : SubscriptionsOf(_world, player)) {
    eligible[purchase.ProductId] = false;
  }
  return Answer(eligible);
}

// Answers 413 without a list of receipts, 422 at the first unknown product, and 404 if no receipt
// is for a subscription. Receipts for other products are passed over, so a mixed list still works.
HttpResponse PaymentsApi::ReclaimSubscriptions(const std::optional<std::vector<Receipt>>& receipts,
                                               int player) {
  if (!receipts) return Json(413, "{}");
  int found = 0;
  for (const Receipt& receipt : *receipts) {
    const Product* product = FindProduct(receipt.ProductId);
    if (!product) return Json(422, "{}");
    if (product->Type != "subscription") continue;
    // The purchases keep only a hash of the token, so the receipt's token has to be hashed the
    // same way to find its row.
    const auto token = Qorvel::Core::Util::CryptoUtil::ComputeSHA256Hash(receipt.PurchaseToken);
    _world.database.Run("UPDATE purchase SET user_uid = ? WHERE purchase_token_hash = ?", player,
                        token);
    ++found;
  }
  return Json(found > 0 ? 200 : 404, "{}");
}

// The client's own word is repeated; only a missing country is filled in.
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
  // An empty request id is refused because all such orders of a player would share one transaction
  // id, and the second would pass for a repeat of the first.
  if (!order || !FindProduct(order->ProductId) || order->RequestId.empty()) return Json(400, "{}");
  if (!_shop.HasSimulator()) return Json(402, "{}");
  // A request that is repeated after a lost answer has the same id, and buys nothing more.
  const std::string transaction = "web." + std::to_string(player) + '.' + order->RequestId;
  // The player's number in the id keeps equal request ids of two players apart. The last value is
  // `is_consumed`: nothing is given yet, that is left to Consume. A repeated order leaves the
  // first row as it is and gets the same answer.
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
    // The player is part of the condition, so the id of somebody else's card deletes nothing.
    _world.database.Run("DELETE FROM saved_card WHERE id = ? AND user_uid = ?", id, player);
  }
  // Read after the deletion, so that the answer lists just the cards that remain.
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
  // A sale stays in this list until Consume marks it, so a client that was interrupted finds it
  // again.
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
  // One query checks that the sale exists, belongs to this player and is still open. A second
  // request for the same sale finds no row and ends in 422, so the goods aren't given again.
  const auto product_id = _world.database.Get<std::string>(
      "SELECT product_id FROM web_purchase WHERE transaction_id = ? AND user_uid = ? AND "
      "is_consumed = 0",
      id, player);
  // A sale whose product is no longer known also ends in 422, and its row stays unconsumed.
  const Product* product = product_id ? FindProduct(*product_id) : nullptr;
  if (!product) return Json(422, "{}");
  // Marked before the goods are given: if a later step fails, a repeated request can't bring them
  // twice.
  _world.database.Run("UPDATE web_purchase SET is_consumed = 1 WHERE transaction_id = ?", id);
  Player buyer = _world.players.Get(player);
  _world.players.Give(buyer, RewardOf(*product), _world.Now());
  _world.players.TellOfChange(player);
  return Json(200, "{}");
}

}  // namespace Glintara::Servers
