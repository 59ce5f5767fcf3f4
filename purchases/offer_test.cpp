/*
 * Breaks one link at a time between a simulated game and its offer, then compares the telemetry
 * steps by their prefixes. Requests fail through `road`, the store through `is_away`. Update does
 * the common part: it initializes, empties `steps`, fetches and lets 20 seconds pass. A test can
 * therefore call it again on the same game and see what survives from earlier fetches, without the
 * steps of those fetches.
 */
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::StartsWith;

class OfferTest : public PurchaserFixture {
 protected:
  /// What telemetry hears while the offer is brought up to date.
  std::vector<std::string> Update(Game& game) {
    game.purchaser->Initialize();
    // What Initialize notes before it returns is dropped here; what it notes later, during Run,
    // still counts.
    steps.clear();
    game.purchaser->FetchProducts();
    game.Run(20s);
    return steps;
  }
};

TEST_F(OfferTest, TelemetryHearsWhyThereIsNoCatalogue) {
  built_in_catalog = "";
  Game game(*this);
  // Copied before it is replaced: the handler below passes other requests on, and would call
  // itself if it used road.serve.
  const auto serve = road.serve;
  HttpResponse catalogue{.status = 500};
  road.serve = [&](const HttpRequest& request) {
    return request.url.find("/catalog/") == std::string::npos ? serve(request) : catalogue;
  };
  EXPECT_THAT(Update(game),
              AllOf(Contains(StartsWith("get_products failed catalog_products_not_found Request")),
                    Contains(StartsWith("get_products failed fetch_products_not_found Fetch")),
                    Contains(StartsWith("native_plugin_android state_change Connected"))));
  road.serve = serve;
  EXPECT_THAT(Update(game), Contains(StartsWith("get_products succeed 9 9 9")));
  road.serve = [&](const HttpRequest& request) -> HttpResponse {
    if (request.url.find("/catalog/") == std::string::npos) return serve(request);
    throw std::runtime_error("Somebody stumbled");
  };
  EXPECT_THAT(
      Update(game),
      AllOf(
          Contains(StartsWith("get_products failed catalog_products_exception Somebody stumbled")),
          Contains(StartsWith("get_products succeed 9 9 9"))));
  // Update would clear the step wanted here, since Initialize notes it before it returns.
  Game next(*this, 2);
  next.purchaser->Initialize();
  EXPECT_THAT(steps,
              Contains(StartsWith("initial_catalog load cached_selected <none> 2026-12-23T12:")));
}

TEST_F(OfferTest, TelemetryHearsWhyThereAreNoPrices) {
  Game game(*this);
  game.store->is_away = true;
  EXPECT_THAT(
      Update(game),
      AllOf(Contains(StartsWith("get_products failed store_init_timed_out")),
            Contains(StartsWith("initialize failed 11.0.0  GooglePlay Initialize timeout"))));
  // For Amazon the text before the timeout is "Amazon Initialize"; for Apple no store name stands
  // in front.
  for (const auto& [kind, text] :
       {std::pair(StoreKind::Amazon, "Amazon Initialize"), {StoreKind::Apple, "Initialize"}}) {
    store = kind;
    Game other(*this);
    other.store->is_away = true;
    EXPECT_THAT(Update(other), Contains(StartsWith(std::string("initialize failed 11.0.0  ") +
                                                   text + " timeout")));
  }
  game.store->is_away = false;
  game.Run(20s);  // the last attempt to open the store still waits for its answer
  Update(game);
  game.store->is_away = true;
  EXPECT_THAT(Update(game),
              AllOf(Contains(StartsWith("get_products failed store_products_canceled")),
                    Contains(StartsWith("get_products succeed 9 0 9"))))
      << "the last prices are still there";
}

TEST_F(OfferTest, TelemetryHearsWhyTheStoreCannotBeOpened) {
  // The return type must be written out, as a body that only throws would make the lambda return
  // void.
  road.delay = []() -> Engine::Seconds { throw std::runtime_error("Somebody stumbled"); };
  Game game(*this);
  EXPECT_THAT(Update(game), Contains(StartsWith("initialize failed 11.0.0  Somebody stumbled")));
}

}  // namespace
}  // namespace Qorvel::Payments
