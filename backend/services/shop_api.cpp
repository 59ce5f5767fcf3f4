/*
 * Books purchases and reports on them. Prepare notes the attributes of a coming purchase, Check
 * reads the store's receipt, and Deliver books it and hands over the goods; History and Restore
 * only look up what was booked. Receipts are checked before the router takes the world's lock, and
 * the result is passed to the handler that runs under it. The hash of the purchase token
 * identifies a purchase, so claiming it again finds the first booking.
 */
#include "backend/services/shop_api.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <utility>

#include "backend/services/products.h"
#include "backend/services/purchase.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::JsonUtil::JsonArray;
using Qorvel::Core::JsonUtil::JsonObject;
namespace CryptoUtil = Qorvel::Core::Util::CryptoUtil;
namespace JsonText = Qorvel::Core::JsonUtil::Json;

namespace {

// Adds no data, only the names under which this request sends the two kinds of old receipts.
struct Reclaim : OldReceipts {
  static void Members(auto& r, auto&& member) {
    member("receipt_pairs", r.Single);
    member("receipts", r.Shared);
  }
};

/// A product as the answer to a purchase describes it: shorter than in the catalogue.
struct SoldProduct {
  const Product& product;

  static void Members(auto& r, auto&& member) {
    member("product_code", r.product.Code);
    member("product_id", r.product.Id);
    member("type", r.product.Type);
    member("name", r.product.Name);
    member("usd_amount", r.product.Dollars);
    member("game_sku_id", r.product.Number);
    member("adjustments", r.product.Adjustments);
  }
};

/// What games call the player's account when they don't want to name it.
std::string PayerName(int player) {
  // The name can't be turned back into a number, so FindPayer has to compute it for each player.
  // Both must use this same function.
  return "u-" + CryptoUtil::ToHexadecimal(CryptoUtil::ComputeSHA1Hash(
                    std::to_string(IdentityApi::FirstAccount + player)));
}

struct Delivery {
  struct Transaction {
    const Purchase& purchase;

    static void Members(auto& r, auto&& member) {
      member("transaction_identifier", r.purchase.Transaction);
      member("occurred_at", TimeText(r.purchase.Time));
      member("customAttributes", r.purchase.Attributes);
      member("payer", PayerName(r.purchase.Buyer));
    }
  };

  // Product and purchase are only referred to, so they have to outlive the writing of the answer.
  const Product& product;
  const Purchase& purchase;
  int player;

  static void Members(auto& r, auto&& member) {
    member("product", SoldProduct{r.product});
    // If player 7 is the buyer, 7 reads "transaction" and player 9 reads "elsewhere".
    member(r.purchase.Buyer == r.player ? "transaction" : "elsewhere", Transaction{r.purchase});
  }
};

/// Says that the store's receipt isn't valid, and never will be.
HttpResponse RefuseReceipt() {
  return Json(428, "{}");
}

}  // namespace

void ShopApi::AddTo(Router& router) {
  const std::string catalog = "/catalog/" + std::to_string(ClientSettings::AppId);
  router.On("GET", catalog + "/*", [](const WebCall&) { return Json(200, SignedCatalog()); });
  router.On("POST", "/iap/v3/failed_transactions",
            _identity.SignedIn([](const WebCall&, int) { return Json(200, "{}"); }));
  router.On("POST", "/iap/v3/transactions/initialize",
            _identity.SignedIn(
                [this](const WebCall& call, int player) { return Prepare(call, player); }));
  router.On("GET", "/iap/v3/transactions",
            _identity.SignedIn(
                [this](const WebCall& call, int player) { return History(call, player); }));
  // The first function runs without the world's lock, and its result becomes `receipts` in the
  // second. A body that can't be read counts as no receipts, which gives an empty list rather than
  // an error.
  router.On(
      "POST", "/iap/v3/reclaim",
      [this](const WebCall& call) {
        return ReadReceipts(call.Body<Reclaim>().value_or(Reclaim()), StoreKeyFor(call));
      },
      _identity.SignedIn([this](const WebCall&, int player, const auto& receipts) {
        return Restore(receipts, player);
      }));
  router.On(
      "POST", "/iap/v3/transactions", [this](const WebCall& call) { return Check(call); },
      _identity.SignedIn([this](const WebCall&, int player, const auto& checked) {
        return Deliver(checked, player);
      }));
  router.On(
      "POST", "/iap/v3/transactions/for/*", [this](const WebCall& call) { return Check(call); },
      _identity.SignedIn([this](const WebCall& call, int player, const auto& checked) {
        return Deliver(checked, player, call.parts[0]);
      }));
}

HttpResponse ShopApi::Prepare(const WebCall& call, int player) {
  // `Body` would round long numbers, which the client wants back as they were.
  const auto json = JsonText::Deserialize(call.request.body);
  const auto* plan = json.As<JsonObject>();
  if (!plan) return Json(400, "{}");
  // If the row clashes with one that is already there, the older one stays and no error is raised.
  _world.database.Run("INSERT OR IGNORE INTO purchase_request VALUES (?, ?, ?)",
                      plan->GetString("request_id"), player,
                      JsonText::Serialize(plan->GetDictionary("custom_attributes")));
  _world.database.KeepNewest("purchase_request", {"attributes"});
  return Json(200,
              R"({"screen_result":{"success":true},"auth_result":{"success":true},"vendors":[]})");
}

// There are two ways to fail: no claim at all means an unreadable body, which Deliver answers with
// 400, while a claim without proof leads to 428.
std::optional<ShopApi::CheckedClaim> ShopApi::Check(const WebCall& call) const {
  const auto claim = call.Body<PurchaseClaim>();
  if (!claim) return {};
  // With the simulator on, the claim is its own proof and the transaction serves as token, so
  // repeating the same transaction still books only once.
  if (_has_simulator && claim->Store.starts_with("SIMULATOR")) {
    return CheckedClaim{*claim, Receipt{claim->ProductId, claim->Transaction}};
  }
  return CheckedClaim{*claim, ReadReceipt(*claim, StoreKeyFor(call))};
}

std::string ShopApi::StoreKeyFor(const WebCall& call) const {
  // This runs before the router locks the world, so it takes the lock itself, and only while it
  // looks up the player and the key. The signatures are checked after it is released.
  const std::scoped_lock one_at_a_time(_world.mutex);
  return _identity.FindPlayer(call) ? _world.keys.PublicStoreKey() : "";
}

std::optional<int> ShopApi::FindPayer(const std::string& name) {
  for (const Player& player : _world.database.Read<Player>("player")) {
    if (PayerName(player.Id) == name) return player.Id;
  }
  return {};
}

HttpResponse ShopApi::Deliver(const std::optional<CheckedClaim>& checked, int player,
                              const std::string& payer_name) {
  if (!checked) return Json(400, "{}");
  const auto& [claim, receipt] = *checked;
  const Product* product = receipt ? FindProduct(receipt->ProductId) : nullptr;
  // The receipt decides what was bought, and the claim has to name the same product. A receipt
  // without a token is refused too, as nothing would tell its purchase from others.
  if (!product || product->Id != claim.ProductId || receipt->PurchaseToken.empty()) {
    return RefuseReceipt();
  }
  // Compared as text, which works for times of one fixed form: "2026-12-23T12:05:00Z" comes after
  // "2026-12-23T12:04:59Z". Nothing is booked yet, so the client has to claim the purchase again
  // later.
  if (claim.DelayedUntil > _world.TimeText()) return Json(202, "{}");

  const auto token = CryptoUtil::ComputeSHA256Hash(receipt->PurchaseToken);
  const auto known =
      _world.database.Read<Purchase>("purchase WHERE purchase_token_hash = ?", token);
  // The answer is made from the stored row, so it names the first buyer even if another player
  // asks now. No goods are given a second time.
  if (!known.empty()) return Json(200, Delivery{*product, known[0], player});
  // When the name belongs to no player, the purchase goes to whoever asks.
  const int payer = payer_name.empty() ? player : FindPayer(payer_name).value_or(player);
  // The attributes are looked up under the payer, so a request that another player prepared adds
  // none.
  const Purchase purchase{
      .TokenHash = {token.begin(), token.end()},
      .Buyer = payer,
      .ProductId = product->Id,
      .Transaction = claim.Transaction,
      .Time = _world.Now(),
      .Attributes = _world.database.Get<std::string>(
          "SELECT attributes FROM purchase_request WHERE request_id = ? AND user_uid = ?",
          claim.RequestId, payer)};
  // The purchase and its goods belong to one booking of the router: if something below throws,
  // this row isn't kept either.
  _world.database.Write("purchase", purchase);
  Player buyer = _world.players.Get(payer);
  Reward reward = RewardOf(*product);
  // A streak bought from another player's game isn't started now but counted: with one waiting,
  // there are then two. Clearing the flag keeps Give from handing it out as well, and the count
  // must change before Give receives `buyer`.
  if (payer != player) buyer.WaitingStreaks += std::exchange(reward.IsStreakMode, false);
  _world.players.Give(buyer, reward, _world.Now());
  _world.players.TellOfChange(payer);
  return Json(200, Delivery{*product, purchase, player});
}

bool ShopApi::Steer(const std::vector<std::string>& words) {
  if (words.size() != 2 || words[0] != "simulator") return false;
  if (words[1] != "on" && words[1] != "off") return false;
  // Check reads this switch without holding the world's lock, which is why it is atomic.
  _has_simulator = words[1] == "on";
  return true;
}

HttpResponse ShopApi::History(const WebCall& call, int player) {
  // Text that isn't a number becomes 0, so the count is 0 and the list empty, while the page
  // becomes 1. With 20 per page, page 3 skips 40 rows. The limits keep the product below 100
  // million, which fits an int.
  const int count = std::clamp(std::atoi(call.Parameter("per_page").c_str()), 0, 100);
  const int page = std::clamp(std::atoi(call.Parameter("page").c_str()), 1, 1'000'000);
  JsonArray history;
  // The latest booking comes first, so a purchase made between two requests moves the older ones
  // further down the pages.
  for (const Purchase& purchase : _world.database.Read<Purchase>(
           "purchase WHERE user_uid = ? ORDER BY rowid DESC LIMIT ? OFFSET ?", player, count,
           (page - 1) * count)) {
    history.push_back(JsonObject{{"transaction_identifier", purchase.Transaction},
                                 {"occurred_at", TimeText(purchase.Time)},
                                 {"product_id", purchase.ProductId},
                                 {"os", "Android"}});
  }
  return Json(200, JsonText::Serialize(JsonObject{{"transaction_history", std::move(history)}}));
}

// ReadReceipts gives none only for too many receipts, hence 413.
HttpResponse ShopApi::Restore(const std::optional<std::vector<Receipt>>& receipts, int player) {
  if (!receipts) return Json(413, "{}");
  JsonArray products;
  for (const Receipt& receipt : *receipts) {
    const Product* product = FindProduct(receipt.ProductId);
    // Asks for the player as well, so a token booked for somebody else finds nothing.
    const auto transaction = _world.database.Get<std::string>(
        "SELECT transaction_id FROM purchase WHERE purchase_token_hash = ? AND user_uid = ?",
        CryptoUtil::ComputeSHA256Hash(receipt.PurchaseToken), player);
    // Failed receipts drop out here: their token is empty, and Deliver never books an empty one.
    if (!product || !transaction) continue;
    products.push_back(JsonObject{
        {"product_id", product->Id}, {"type", product->Type}, {"transaction_id", *transaction}});
  }
  return Json(200, JsonText::Serialize(JsonObject{{"products", std::move(products)}}));
}

}  // namespace Glintara::Servers
