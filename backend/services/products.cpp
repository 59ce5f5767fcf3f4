/*
 * Holds the fixed list of products, finds them by id, turns them into rewards and writes the list
 * with its signature. The list is built once and then shared by all callers. The club subscription
 * is kept apart from it: FindProduct knows it, but Products and SignedCatalog don't contain it.
 * What a product gives is written as named adjustments, which RewardOf translates.
 */
#include "backend/services/products.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

namespace CryptoUtil = Qorvel::Core::Util::CryptoUtil;
namespace JsonText = Qorvel::Core::JsonUtil::Json;

namespace {

struct CatalogAnswer {
  // Covers only the catalog, not the time, and can be filled in only once the catalog has been
  // written.
  std::string Digest;
  std::int64_t Time = 0;
  std::vector<Product> Catalog;

  static void Members(auto& r, auto&& member) {
    member("digest", r.Digest);
    member("generatedTimestamp", r.Time);
    member("catalog", r.Catalog);
  }
};

std::vector<Product> MakeProducts() {
  std::vector<Product> products;
  const auto add = [&](std::string code, std::string id, std::string name, double dollars,
                       std::vector<std::string> tags, std::map<std::string, int> adjustments) {
    tags.insert(tags.begin(), "live");
    // The number is the position in the list, so the order of the calls below matters: coins_1
    // gets 1, starter 6 and star 9. A product put in between shifts the numbers after it.
    products.push_back({std::move(code), "glintara." + std::move(id), std::move(name), dollars,
                        static_cast<int>(products.size()) + 1, std::move(tags),
                        std::move(adjustments)});
  };
  const auto add_coins = [&](const std::string& size, std::string name, double dollars, int coins) {
    // Code and id differ: size "1" gives the code "coins_1", but the id "glintara.coins1".
    add("coins_" + size, "coins" + size, std::move(name), dollars, {"coin", "ep0", "ep1", "ep2"},
        {{"Coins", coins}});
  };
  add_coins("1", "Handful of Coins", 0.99, 500);
  add_coins("2", "Pouch of Coins", 4.99, 3000);
  add_coins("3", "Bag of Coins", 9.99, 7000);
  add_coins("4", "Barrel of Coins", 19.99, 16000);
  add_coins("5", "Mountain of Coins", 49.99, 45000);
  const std::vector<std::string> everywhere{"bundle", "ep0", "ep1", "ep2"};
  add("starter", "starter", "Starter Pack", 1.99, everywhere, {{"Coins", 500}, {"Booster_13", 3}});
  add("lagoon", "lagoon", "Lagoon Chest", 4.99, everywhere,
      {{"Coins", 1500}, {"Booster_13", 5}, {"Streak", 1}});
  add("lantern", "lantern", "Lantern Chest", 7.99, {"bundle", "ep1", "ep2"},
      {{"Coins", 3000}, {"Booster_14", 3}, {"Booster_3", 3}, {"Streak", 1}});
  add("star", "star", "Star Chest", 14.99, {"bundle", "ep2"},
      {{"Coins", 8000}, {"Booster_12", 3}, {"Booster_9", 3}, {"Streak", 1}});
  return products;
}

}  // namespace

const std::vector<Product>& Products() {
  // Built at the first call and never changed, which keeps the pointers from FindProduct valid
  // until the program ends.
  static const std::vector<Product> products = MakeProducts();
  return products;
}

const Product* FindProduct(std::string_view id) {
  static const Product club{.Code = "club",
                            .Id = "glintara.club",
                            .Name = "Club",
                            .Dollars = 4.99,
                            .Number = 100,
                            .Adjustments = {{"Coins", 1000}},
                            .Type = "subscription"};
  // Tested first, as the search below covers only the list. Its number, 100, lies well beyond
  // those that the list hands out.
  if (id == club.Id) return &club;
  const auto found = std::ranges::find(Products(), id, &Product::Id);
  return found == Products().end() ? nullptr : &*found;
}

// The Lantern Chest becomes 3000 coins, 3 each of boosters 14 and 3, and streak mode. For "Streak"
// only the name counts, not the number beside it.
Reward RewardOf(const Product& product) {
  constexpr std::string_view Booster = "Booster_";
  Reward reward;
  for (const auto& [name, count] : product.Adjustments) {
    if (name == "Coins") {
      reward.CoinAward = count;
    } else if (name == "Streak") {
      reward.IsStreakMode = true;
    } else {
      // Any name other than the two above must be "Booster_" and a number: "Booster_13" leaves
      // "13". Without digits there, `stoi` throws.
      const int booster = std::stoi(name.substr(Booster.size()));
      reward.BoosterRewards.push_back({static_cast<Core::Match3::EBoosterType>(booster), count});
    }
  }
  return reward;
}

// The client writes the list anew and compares digests, so this has to be written as it does it.
std::string SignedCatalog() {
  constexpr std::int64_t LastChange = 1'764'547'200;  // 1 December 2025
  CatalogAnswer answer{.Time = LastChange, .Catalog = Products()};
  // The digest is still empty here, which does no harm, as only the catalog is taken out and
  // signed. Reading the text back and serializing it again gives the form that the digest is made
  // from. `list` refers into `written`, so that must live until the digest is done.
  const auto written = JsonText::Deserialize(Qorvel::ToJson(answer));
  const auto& list = *written.As<Qorvel::Core::JsonUtil::JsonObject>()->Find("catalog");
  answer.Digest = CryptoUtil::ToHexadecimal(
      CryptoUtil::ComputeHMACSHA256Hash(ClientSettings::CatalogKey, JsonText::Serialize(list)));
  return Qorvel::ToJson(answer);
}

}  // namespace Glintara::Servers
