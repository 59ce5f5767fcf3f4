#include "backend/services/shop_api.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <string_view>

#include "backend/services/products.h"
#include "backend/services/receipts.h"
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

struct PurchasePlan {
  std::string RequestId;
  JsonObject Attributes;

  static void Members(auto& r, auto&& member) {
    member("request_id", r.RequestId);
    member("custom_attributes", r.Attributes);
  }
};

struct SignedReceipt {
  std::string Receipt;
  std::string Signature;

  static void Members(auto& r, auto&& member) {
    member("receipt_data", r.Receipt);
    member("receipt_signature", r.Signature);
  }
};

struct Reclaim {
  std::vector<SignedReceipt> Receipts;
  /// For all purchases of the player, in place of the list.
  std::string SharedReceipt;

  static void Members(auto& r, auto&& member) {
    member("receipt_pairs", r.Receipts);
    member("receipts", r.SharedReceipt);
  }
};

/// A row of the database: the answer that the buyer got.
struct Booked {
  std::string Answer;

  static void Members(auto& r, auto&& member) { member("answer", r.Answer); }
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

struct Delivery {
  struct Transaction {
    std::string Id;
    std::string Time;
    std::optional<std::string> Attributes;

    static void Members(auto& r, auto&& member) {
      member("transaction_identifier", r.Id);
      member("occurred_at", r.Time);
      member("customAttributes", r.Attributes);
    }
  };

  SoldProduct Sold;
  Transaction Bought;

  static void Members(auto& r, auto&& member) {
    member("product", r.Sold);
    member("transaction", r.Bought);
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
  router.On("POST", "/iap/v3/reclaim", _identity.SignedIn([this](const WebCall& call, int player) {
    return Restore(call, player);
  }));
  router.On("POST", "/iap/v3/transactions",
            _identity.SignedIn(
                [this](const WebCall& call, int player) { return Deliver(call, player); }));
}

HttpResponse ShopApi::Prepare(const WebCall& call, int player) {
  const auto plan = call.Body<PurchasePlan>();
  if (!plan) return Json(400, "{}");
  _world.database.Run("INSERT OR IGNORE INTO purchase_request VALUES (?, ?, ?)", plan->RequestId,
                      player, JsonText::Serialize(plan->Attributes));
  return Json(200,
              R"({"screen_result":{"success":true},"auth_result":{"success":true},"vendors":[]})");
}

HttpResponse ShopApi::Deliver(const WebCall& call, int player) {
  const auto purchase = call.Body<PurchaseClaim>();
  if (!purchase) return Json(400, "{}");
  const auto receipt = Check(*purchase);
  const Product* product = receipt ? FindProduct(receipt->ProductId) : nullptr;
  if (!product || product->Id != purchase->ProductId || receipt->PurchaseToken.empty()) {
    return RefuseReceipt();
  }
  if (purchase->DelayedUntil > _world.TimeText()) return Json(202, "{}");

  const auto token = CryptoUtil::ComputeSHA256Hash(receipt->PurchaseToken);
  if (const auto buyer = _world.database.Get<int>(
          "SELECT user_uid FROM purchase WHERE purchase_token_hash = ?", token)) {
    if (*buyer != player) return RefuseReceipt();
    return Json(200, *_world.database.Get<std::string>(
                         "SELECT answer FROM purchase WHERE purchase_token_hash = ?", token));
  }
  const std::string answer = Qorvel::ToJson(
      Delivery{{*product},
               {purchase->Transaction, _world.TimeText(),
                _world.database.Get<std::string>(
                    "SELECT attributes FROM purchase_request WHERE request_id = ? AND user_uid = ?",
                    purchase->RequestId, player)}});
  _world.database.Run("INSERT INTO purchase VALUES (?, ?, ?)", token, player, answer);
  _world.players.Give(player, RewardOf(*product), _world.Now());
  _world.players.TellOfChange(player);
  return Json(200, answer);
}

std::optional<Receipt> ShopApi::Check(const PurchaseClaim& claim) const {
  if (_has_simulator && claim.Store.starts_with("SIMULATOR")) {
    return Receipt{claim.ProductId, claim.Transaction};
  }
  return ReadReceipt(claim, _world.keys.PublicStoreKey());
}

bool ShopApi::Steer(const std::vector<std::string>& words) {
  if (words.size() != 2 || words[0] != "simulator") return false;
  if (words[1] != "on" && words[1] != "off") return false;
  _has_simulator = words[1] == "on";
  return true;
}

HttpResponse ShopApi::History(const WebCall& call, int player) {
  const int count = std::clamp(std::atoi(call.Parameter("per_page").c_str()), 0, 100);
  const int page = std::clamp(std::atoi(call.Parameter("page").c_str()), 1, 1'000'000);
  JsonArray history;
  for (const Booked& booked : _world.database.Read<Booked>(
           "purchase WHERE user_uid = ? ORDER BY rowid DESC LIMIT ? OFFSET ?", player, count,
           (page - 1) * count)) {
    const auto json = JsonText::Deserialize(booked.Answer);
    const auto& answer = *json.As<JsonObject>();
    JsonObject past = answer.GetDictionary("transaction");
    past.Remove("customAttributes");
    past["product_id"] = answer.GetDictionary("product").GetString("product_id");
    past["os"] = "Android";
    history.emplace_back(std::move(past));
  }
  return Json(200, JsonText::Serialize(JsonObject{{"transaction_history", std::move(history)}}));
}

HttpResponse ShopApi::Restore(const WebCall& call, int player) {
  const auto reclaim = call.Body<Reclaim>();
  if (!reclaim) return Json(400, "{}");
  const std::string key = _world.keys.PublicStoreKey();
  std::vector<Receipt> receipts = ReadSharedReceipt(reclaim->SharedReceipt, key);
  for (const SignedReceipt& one : reclaim->Receipts) {
    if (auto receipt = ReadSignedReceipt(one.Receipt, one.Signature, key)) {
      receipts.push_back(*std::move(receipt));
    }
  }
  JsonArray products;
  for (const Receipt& receipt : receipts) {
    const auto booked = _world.database.Get<std::string>(
        "SELECT answer FROM purchase WHERE purchase_token_hash = ? AND user_uid = ?",
        CryptoUtil::ComputeSHA256Hash(receipt.PurchaseToken), player);
    if (!booked) continue;
    const auto json = JsonText::Deserialize(*booked);
    const auto& answer = *json.As<JsonObject>();
    const JsonObject& product = answer.GetDictionary("product");
    products.emplace_back(
        JsonObject{{"product_id", product.GetString("product_id")},
                   {"type", product.GetString("type")},
                   {"transaction_id",
                    answer.GetDictionary("transaction").GetString("transaction_identifier")}});
  }
  return Json(200, JsonText::Serialize(JsonObject{{"products", std::move(products)}}));
}

}  // namespace Glintara::Servers
