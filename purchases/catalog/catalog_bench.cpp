/*
 * Measures how long it takes to parse, join and save a catalogue of 200 products. The signed text
 * and the matching products of the store are built once, before the timed loop. The items live
 * through all rounds, so from the second one on, Update works on a list that is already filled.
 */
#include <benchmark/benchmark.h>

#include "core/json/json.h"
#include "core/values/crypto_util.h"
#include "engine/storage/temporary_folder.h"
#include "purchases/catalog/catalog_service.h"
#include "purchases/catalog/items_on_sale.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

/// What the main thread does every five minutes while somebody plays: a downloaded catalogue is
/// checked, joined with the prices of the store, and saved.
void TwoHundredProducts(benchmark::State& state) {
  constexpr auto Key = "s3cret";
  std::string list = "[";
  std::map<std::string, StoreProduct> in_store;
  for (int i = 0; i < 200; ++i) {
    const std::string number = std::to_string(i);
    // Parse computes the digest from the list as it serializes it again, not from these
    // characters. So this text has to look just as the serializer writes it, without spaces
    // between the elements.
    list += std::string(i > 0 ? "," : "") + R"({"product_code":"bundle_)" + number +
            R"(","product_id":"glintara.bundle)" + number +
            R"(","type":"consumable","name":"A Chest of Everything","usd_amount":14.99,)"
            R"("game_sku_id":)" +
            number + R"(,"priority":)" + number +
            R"(,"tags":["live","bundle","ep0","ep1","ep2"],"adjustments":{"Coins":8000,)"
            R"("Booster_9":3,"Booster_12":3,"Streak":1}})";
    // The same as the "product_id" above, which joins the two sides.
    const std::string id = "glintara.bundle" + number;
    // 1699 with two decimal places is 16.99, as in the text of the price.
    in_store[id] = {id,       "A Chest", "With everything in it",
                    "€16.99", "EUR",     Core::Util::Decimal(1699, 2)};
  }
  list += "]";
  namespace CryptoUtil = Core::Util::CryptoUtil;
  const std::string file = R"({"digest":")" +
                           CryptoUtil::ToHexadecimal(CryptoUtil::ComputeHMACSHA256Hash(Key, list)) +
                           R"(","generatedTimestamp":1798027200,"catalog":)" + list + "}";

  Testing::SteppedLoop main;
  const Engine::TemporaryFolder folder;
  const CatalogService service({}, {.ClientSharedKey = Key});
  ItemsOnSale items(CatalogCache(KeptText::InFile(folder.Path() / "catalog.json")));
  for (auto _ : state) {
    const auto catalog = service.Parse(file);
    // Anything that Update returns ends the program, so that no times of a failed join are
    // reported.
    if (!items.Update(catalog.SuccessValue().Products, in_store, PurchasableItemsStatus::Successful)
             .empty())
      std::abort();
    items.Save();
  }
}
BENCHMARK(TwoHundredProducts)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qorvel::Payments
