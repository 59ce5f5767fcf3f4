#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"
#include "purchases/catalog/purchasable_item.h"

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
  /// The parts of a bundle; empty for coins.
  std::vector<Content> Contents;

  bool operator==(const ShopItem&) const = default;
};

/// What the buyer gets.
struct BundleData {
  std::vector<std::pair<Core::Match3::EBoosterType, std::int64_t>> BoosterCounts;
  std::int64_t CoinAmount = 0;
  bool ContainsStreak = false;

  explicit BundleData(const Qorvel::Payments::PurchasableItem& item);
  /// The player has unlocked all of its boosters.
  bool IsBundleValid() const;
};

/// Whether the product contains coins, by any of the names that the catalogue uses for them.
bool HasCoins(const Qorvel::Payments::PurchasableItem& item);

/// Prepares the packs of coins for the shop. Larger ones come first, and have larger pictures.
std::vector<ShopItem> ShowCoins(std::vector<Qorvel::Payments::PurchasableItem> by_price);
/// Prepares the bundles for the shop, without those whose boosters the player hasn't unlocked yet.
std::vector<ShopItem> ShowBundles(const std::vector<Qorvel::Payments::PurchasableItem>& by_price);

}  // namespace Glintara::Views::Shop
