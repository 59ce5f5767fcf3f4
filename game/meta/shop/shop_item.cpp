#include "game/meta/shop/shop_item.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <utility>

#include "core/text/text.h"
#include "core/text/unicode.h"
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
  const float steps = std::min(std::nearbyint(piles * fraction), piles - 1);
  return CoinPiles.at(CoinPiles.size() - 1 - static_cast<std::size_t>(steps));
}

bool IsUnlocked(const Data::BoosterReward& booster) {
  return BoostersModel::Current().GetBooster(booster.BoosterType).EpisodeIndex <=
         Data::UserDataModel::Current().EpisodeIndex();
}

/// "Starter Pack (Offer)" is "STARTER PACK" to players.
std::string TitleOf(const PurchasableItem& bundle) {
  const std::string_view name = bundle.Name;
  return Qorvel::Core::Util::ToUpper(name.substr(0, name.find('(')));
}

std::vector<ShopItem::Content> ContentsOf(const Data::Reward& goods) {
  std::vector<ShopItem::Content> contents;
  const auto add = [&contents](std::string picture, int count) {
    contents.push_back({std::move(picture), "+" + Qtr::Utils::TextUtils::FormatCount(count)});
  };
  for (const auto& [booster, count] : goods.BoosterRewards) {
    add(BoostersModel::Current().GetBoosterData(booster).Image, count);
  }
  if (goods.CoinAward > 0) add("icon_coin", goods.CoinAward);
  if (goods.IsStreakMode) {
    contents.push_back({"streak_flame", Engine::Texts::Current().Get("Shop/streak_time")});
  }
  return contents;
}

}  // namespace

Data::Reward GoodsOf(const PurchasableItem& item) {
  Data::Reward goods;
  for (const auto& [key, amount] : item.Adjustments) {
    const int count = static_cast<int>(amount);
    if (key == CoinKey) {
      goods.CoinAward = count;
    } else if (key == StreakKey) {
      goods.IsStreakMode = true;
    } else if (key.starts_with(BoosterPrefix)) {
      const char* const end = key.data() + key.size();
      int booster = 0;
      const auto [rest, error] = std::from_chars(key.data() + key.rfind('_') + 1, end, booster);
      if (error == std::errc() && rest == end) {
        goods.BoosterRewards.push_back({static_cast<Data::EBoosterType>(booster), count});
      } else {
        QtrLogger::Error("[Shop]: no such booster: " + key);
      }
    }
  }
  return goods;
}

std::vector<ShopItem> ShowCoins(std::vector<PurchasableItem> by_price) {
  std::ranges::reverse(by_price);
  std::vector<ShopItem> items;
  for (PurchasableItem& item : by_price) {
    std::string amount = Qtr::Utils::TextUtils::FormatCount(GoodsOf(item).CoinAward);
    items.push_back(
        {std::move(item), PileOf(items.size(), by_price.size()), std::move(amount), {}});
  }
  return items;
}

std::vector<ShopItem> ShowBundles(const std::vector<PurchasableItem>& by_price) {
  std::vector<ShopItem> items;
  for (const PurchasableItem& item : by_price) {
    const Data::Reward goods = GoodsOf(item);
    if (!std::ranges::all_of(goods.BoosterRewards, IsUnlocked)) continue;
    items.push_back({item, "", TitleOf(item), ContentsOf(goods)});
  }
  // The cheaper half is for beginners.
  for (std::size_t i = 0; i < items.size(); ++i) {
    items[i].Picture = i <= items.size() / 2 ? "bundle_beginner" : "bundle_traveller";
  }
  return items;
}

}  // namespace Glintara::Views::Shop
