/*
 * Turns products of the store into the items that the shop shows, each with a picture, a text and,
 * for bundles, a list of contents. BundleData first sorts a product's pairs of key and amount into
 * coins, boosters and a streak, and ShowCoins and ShowBundles build on that. Texts, booster data
 * and the player's episode are read at the time of the call, so the same products can give
 * different items later; ShopController compares the lists before it rebuilds its views.
 */
#include "game/meta/shop/shop_item.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Shop {

using Data::BoostersModel;
using Qorvel::Payments::PurchasableItem;
using Qtr::Systems::Logging::QtrLogger;

namespace {

constexpr std::string_view CoinKey = "Coins";
constexpr std::string_view StreakKey = "Streak";
constexpr std::string_view BoosterPrefix = "Booster_";

/// From the smallest pile to the largest.
constexpr std::array CoinPiles{"coins_1", "coins_2", "coins_3", "coins_4", "coins_5", "coins_6"};

/// As evenly as the count allows: of four packs, the first is shown by the last pile, and then the
/// fourth, the third and the second.
const char* PileOf(std::size_t index, std::size_t count) {
  const auto piles = static_cast<float>(CoinPiles.size());
  const float fraction = static_cast<float>(index) / static_cast<float>(count);
  // Halves are rounded to the even number in the default rounding mode: of four packs, index 1
  // gives 1.5 and so 2 steps, index 3 gives 4.5 and so 4. The cap matters for long lists: the last
  // of 13 packs gives about 5.54, which rounds to 6 and would lie outside the array.
  const float steps = std::min(std::nearbyint(piles * fraction), piles - 1);
  return CoinPiles.at(CoinPiles.size() - 1 - static_cast<std::size_t>(steps));
}

/// "Starter Pack (Offer)" is "STARTER PACK" to players.
std::string TitleOf(const PurchasableItem& bundle) {
  // A name without a parenthesis is kept whole, because find then returns npos.
  const std::string name = bundle.Name.substr(0, bundle.Name.find('('));
  return Qtr::Utils::TextUtils::InCapitals(Engine::Texts::Current().Translated(name));
}

// The order is fixed: boosters as the product lists them, then coins, then the streak, which has a
// text in place of a count.
std::vector<ShopItem::Content> ContentsOf(const BundleData& bundle) {
  std::vector<ShopItem::Content> contents;
  const auto add = [&contents](std::string picture, std::int64_t count) {
    contents.push_back({std::move(picture), "+" + Qtr::Utils::TextUtils::FormatCount(count)});
  };
  for (const auto& [booster, count] : bundle.BoosterCounts) {
    add(BoostersModel::Current().GetBoosterData(booster).Image, count);
  }
  if (bundle.CoinAmount > 0) add("icon_coin", bundle.CoinAmount);
  if (bundle.ContainsStreak) {
    contents.push_back({"streak_flame", Engine::Texts::Current().Get("Shop/streak_time")});
  }
  return contents;
}

}  // namespace

BundleData::BundleData(const PurchasableItem& item) {
  for (const auto& [key, amount] : item.Adjustments) {
    if (key == CoinKey) {
      CoinAmount = amount;
    } else if (key == StreakKey) {
      // The key alone decides; its amount is not read.
      ContainsStreak = true;
    } else if (key.starts_with(BoosterPrefix)) {
      // Takes what follows the last underscore, so "Booster_12" gives 12.
      const auto number = Engine::ToNumber<int>(key.substr(key.rfind('_') + 1));
      if (!number) {
        QtrLogger::Error("[ShopPanelListAdapter]:: parsing booster id failed: " + key);
        // Only this entry is dropped. The rest of the product is still read.
        continue;
      }
      const auto booster = static_cast<Data::EBoosterType>(*number);
      const auto known =
          std::ranges::find(BoosterCounts, booster, [](auto& one) { return one.first; });
      if (known == BoosterCounts.end()) {
        BoosterCounts.emplace_back(booster, amount);
      } else {
        // Each booster has one entry. If two keys end in the same number, the later amount
        // replaces the earlier one, and the entry keeps its place.
        known->second = amount;
      }
    }
  }
}

// Each booster must belong to an episode that the player has reached. A bundle without boosters is
// valid, since all_of is true for an empty list.
bool BundleData::IsBundleValid() const {
  return std::ranges::all_of(BoosterCounts, [](const auto& booster) {
    return BoostersModel::Current().GetBooster(booster.first).EpisodeIndex <=
           Data::UserDataModel::Current().EpisodeIndex();
  });
}

bool HasCoins(const PurchasableItem& item) {
  return std::ranges::any_of(item.Adjustments, [](const auto& one) {
    // The key only has to contain the word, and an amount of zero does not count.
    return one.first.find(CoinKey) != std::string::npos && one.second > 0;
  });
}

// Takes its own copy of the list, because it reverses it and moves the products out.
std::vector<ShopItem> ShowCoins(std::vector<PurchasableItem> by_price) {
  if (by_price.empty()) {
    QtrLogger::Debug(
        "[StoreController]::OrderPurchasableItems: PurchasableItems Coins count is 0!");
  }
  // The last product comes first from here on, and PileOf gives index 0 the largest pile.
  std::ranges::reverse(by_price);
  std::vector<ShopItem> items;
  for (PurchasableItem& item : by_price) {
    QtrLogger::Debug("[StoreController]::InitializePurchasableItems: AvailablePurchasableItem: " +
                     item.ProductCode);
    // Has to be worked out before the product is moved into the item below.
    std::string amount = Qtr::Utils::TextUtils::FormatCount(BundleData(item).CoinAmount);
    // The new item is not yet in the list, so items.size() is its index. Moving products out
    // leaves by_price.size() unchanged.
    items.push_back(
        {std::move(item), PileOf(items.size(), by_price.size()), std::move(amount), {}});
  }
  return items;
}

std::vector<ShopItem> ShowBundles(const std::vector<PurchasableItem>& by_price) {
  if (by_price.empty()) {
    QtrLogger::Debug(
        "[StoreController]::OrderPurchasableItems: PurchasableItems Bundle count is 0!");
  }
  std::vector<ShopItem> items;
  for (const PurchasableItem& item : by_price) {
    const BundleData bundle(item);
    // The picture stays empty for now, because it depends on how many bundles pass this filter.
    if (bundle.IsBundleValid()) items.push_back({item, "", TitleOf(item), ContentsOf(bundle)});
  }
  // The cheaper half is for beginners.
  for (std::size_t i = 0; i < items.size(); ++i) {
    items[i].Picture = i <= items.size() / 2 ? "bundle_beginner" : "bundle_traveller";
  }
  return items;
}

}  // namespace Glintara::Views::Shop
