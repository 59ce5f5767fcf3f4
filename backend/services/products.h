#pragma once

#include <map>
#include <string>
#include <vector>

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

  static void Members(auto& r, auto&& member) {
    member("product_code", r.Code);
    member("product_id", r.Id);
    member("type", "consumable");
    member("name", r.Name);
    member("usd_amount", r.Dollars);
    member("game_sku_id", r.Number);
    member("priority", r.Number);
    member("tags", r.Tags);
    member("adjustments", r.Adjustments);
  }
};

const std::vector<Product>& Products();

/// All of them as games download them, with proof of who wrote it.
std::string SignedCatalog();

}  // namespace Glintara::Servers
