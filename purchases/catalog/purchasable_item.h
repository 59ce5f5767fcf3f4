#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/json/json_value.h"
#include "purchases/catalog/billing_period.h"

namespace Qorvel::Payments {

/// Reads a product's code. It stays empty unless the value is a text.
inline constexpr struct {
  bool Read(const Core::JsonUtil::JsonValue& json, std::string& code) const {
    const auto* text = json.As<std::string>();
    code = text ? *text : "";
    return true;
  }
  Core::JsonUtil::JsonValue Write(const std::string& code) const { return code; }
} AsCode;

/// What the maker's catalogue says about something that the game sells.
struct CatalogProduct {
  std::string ProductCode;
  /// The id under which the phone's store knows the product.
  std::string ProductId;
  /// "consumable", "durable" or "subscription".
  std::string Type;
  std::string Name;
  Core::Util::Decimal UsdAmount;
  int GameSkuId = 0;
  std::string Category;
  std::string ImageUrl;
  int Priority = 0;
  std::vector<std::string> Tags;
  Core::JsonUtil::JsonObject Metadata;
  /// What the buyer gets: {"Coins": 500}.
  std::map<std::string, std::int64_t> Adjustments;
  bool Subscription = false;
  std::optional<Payments::BillingPeriod> BillingPeriod;

  bool IsValid() const { return !ProductCode.empty() && !ProductId.empty(); }

  static void Members(auto& r, auto&& member) {
    if (member.Reads()) member("id", r.ProductCode, AsCode);  // its older name
    member("name", r.Name);
    member("usd_amount", r.UsdAmount);
    member("game_sku_id", r.GameSkuId);
    member("product_id", r.ProductId);
    member("type", r.Type);
    member("category", r.Category);
    member("icon_url", r.ImageUrl);
    member("priority", r.Priority);
    member("product_code", r.ProductCode, AsCode);
    member("subscription", r.Subscription);
    member("tags", r.Tags);
    member("metadata", r.Metadata);
    member("adjustments", r.Adjustments);
    member("billing_period", r.BillingPeriod);
  }
};

/// The same product as the store of the phone describes it, in the player's language and currency.
struct StoreProduct {
  std::string ProductId;
  std::string Name;
  std::string Description;
  std::string DisplayPrice;
  std::string Currency = "XXX";
  Core::Util::Decimal PriceAmount;

  /// Whether players can be shown what it is, and what it costs.
  bool IsValid() const { return !ProductId.empty() && !Name.empty() && !DisplayPrice.empty(); }
  bool operator==(const StoreProduct&) const = default;

  static void Members(auto& r, auto&& member) {
    member("productId", r.ProductId);
    member("name", r.Name);
    member("description", r.Description);
    member("displayPrice", r.DisplayPrice);
    member("currency", r.Currency);
    member("priceAmount", r.PriceAmount);
  }
};

/// "1,299.50", whatever the player's language.
std::string PriceText(Core::Util::Decimal amount);

/// Something that can be bought now: a product of the catalogue with the price of the store. Until
/// the store has answered, it has the price in dollars.
struct PurchasableItem {
  std::string ProductCode;
  std::string ProductId;
  std::string Type;
  int GameSkuId = 0;
  std::string Name;
  std::string Description;
  /// As players see it: "4,99 €".
  std::string DisplayPrice;
  Core::Util::Decimal PriceAmount;
  std::string Currency;
  std::string Category;
  int Priority = 0;
  bool Subscription = false;
  std::map<std::string, std::int64_t> Adjustments;
  Core::JsonUtil::JsonObject Metadata;
  std::vector<std::string> Tags;
  std::optional<Payments::BillingPeriod> BillingPeriod;
  std::optional<CatalogProduct> CatalogInfo;
  std::optional<StoreProduct> StoreInfo;

  PurchasableItem() = default;
  explicit PurchasableItem(const CatalogProduct& product, const StoreProduct* in_store = nullptr);

  bool IsValid() const { return !ProductCode.empty() && !ProductId.empty(); }

  /// Whether players see the same offer.
  bool operator==(const PurchasableItem& other) const;

  static void Members(auto& r, auto&& member) {
    if (member.Reads()) member("id", r.ProductCode, AsCode);
    member("product_code", r.ProductCode, AsCode);
    member("product_id", r.ProductId);
    member("type", r.Type);
    member("game_sku_id", r.GameSkuId);
    member("name", r.Name);
    member("description", r.Description);
    member("display_price", r.DisplayPrice);
    member("price_amount", r.PriceAmount);
    member("currency", r.Currency);
    member("category", r.Category);
    member("priority", r.Priority);
    member("subscription", r.Subscription);
    member("adjustments", r.Adjustments);
    member("metadata", r.Metadata);
    member("tags", r.Tags);
    member("billing_period", r.BillingPeriod);
    member("catalog_info", r.CatalogInfo);
    member("store_info", r.StoreInfo);
  }
};

}  // namespace Qorvel::Payments
