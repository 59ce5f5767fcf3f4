#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "backend/world/reward.h"

namespace Glintara::Servers {

/// What the shop sells for money.
struct Product {
  std::string Code;
  std::string Id;
  std::string Name;
  double Dollars = 0;
  int Number = 0;
  std::vector<std::string> Tags;
  /// What the buyer gets: "Coins", "Booster_13" and so on, "Streak".
  std::map<std::string, int> Adjustments;
  /// "consumable" or "subscription".
  std::string Type = "consumable";

  static void Members(auto& r, auto&& member) {
    member("product_code", r.Code);
    member("product_id", r.Id);
    member("type", r.Type);
    member("name", r.Name);
    member("usd_amount", r.Dollars);
    member("game_sku_id", r.Number);
    member("priority", r.Number);
    member("tags", r.Tags);
    member("adjustments", r.Adjustments);
  }
};

const std::vector<Product>& Products();
/// Null for an unknown product. Also finds a subscription that no shop shows yet.
const Product* FindProduct(std::string_view id);

Reward RewardOf(const Product& product);

/// All products as games download them, signed by these servers.
std::string SignedCatalog();

}  // namespace Glintara::Servers
