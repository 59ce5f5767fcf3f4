#pragma once

#include <string>
#include <vector>

#include "game/shell/models/daily_bonus_model.h"
#include "purchases/purchasable_item.h"

namespace Glintara::Views::Shop {

/// Something that is for sale, as the shop shows it.
struct ShopItem {
  /// A part of a bundle.
  struct Content {
    std::string Picture;
    std::string Count;

    bool operator==(const Content&) const = default;
  };

  Qorvel::Payments::PurchasableItem Item;
  std::string Picture;
  /// "12,000" coins, or the name of a bundle.
  std::string Title;
  /// Those of a bundle.
  std::vector<Content> Contents;

  bool operator==(const ShopItem&) const = default;
};

/// What the buyer gets.
Data::Reward GoodsOf(const Qorvel::Payments::PurchasableItem& item);

/// The larger the pile of coins, the earlier it comes, and the larger it looks.
std::vector<ShopItem> ShowCoins(std::vector<Qorvel::Payments::PurchasableItem> by_price);
/// But for bundles with boosters that the player hasn't unlocked yet.
std::vector<ShopItem> ShowBundles(const std::vector<Qorvel::Payments::PurchasableItem>& by_price);

}  // namespace Glintara::Views::Shop
