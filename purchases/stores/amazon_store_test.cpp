/*
 * Tests the Amazon store with a plug-in that answers every call at once, so results can be read
 * without running the loop. The tests change the fields of the `Shelf` between calls to choose the
 * next answer. They cover how long lists are split, which codes mean a cancelled purchase, and
 * whether the sandbox flag reaches each sale.
 */
#include "purchases/stores/amazon_store.h"

#include <gmock/gmock.h>

#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

using Engine::AmazonBilling;
using Engine::Task;
using testing::ElementsAre;

/// Sells everything that it is asked for.
class Shelf final : public AmazonBilling {
 public:
  Task<Connection> Connect() override {
    return Task<Connection>::Done({.status = {.is_ok = true}, .is_sandbox = true});
  }
  Task<Products> FetchProducts(std::vector<std::string> ids) override {
    questions.push_back(ids.size());
    // This question has already been counted above, so `broken` is the number of the question that
    // fails, beginning with 1. At 0 none does.
    Products answer{.status = {.is_ok = questions.size() != broken}};
    for (const std::string& id : ids) answer.products.push_back({id, "Coins", "Many", "4,99 €"});
    return Task<Products>::Done(answer);
  }
  Task<Purchase> Buy(std::string) override { return Task<Purchase>::Done(purchase); }
  Task<Purchases> FetchOwned() override { return Task<Purchases>::Done({purchase}); }
  Task<Status> Fulfil(std::string) override { return Task<Status>::Done({.is_ok = true}); }
  Task<User> FetchUser() override {
    return Task<User>::Done({.status = {.is_ok = knows_player}, .marketplace = "DE"});
  }
  Engine::Handle OnPurchase(std::function<void(const Purchase&)> listener) override {
    return approved.Add(std::move(listener));
  }

  std::vector<std::size_t> questions;
  std::size_t broken = 0;
  bool knows_player = true;
  Purchase purchase;
  Engine::Listeners<const Purchase&> approved;
};

class AmazonStoreTest : public testing::Test {
 protected:
  std::string Buy() {
    const Sale sale = amazon.Buy(PurchaseRequest("x.a")).Result();
    // Without a message the text ends with the space, which is why the tests expect "Cancelled "
    // with one.
    return Core::ToText(sale.State) + ' ' + sale.Message;
  }

  // The loop comes first, so it is there before the store and is destroyed after it.
  const Testing::SteppedLoop main;
  const std::shared_ptr<Shelf> shelf = std::make_shared<Shelf>();
  AmazonStore amazon{shelf};
};

TEST_F(AmazonStoreTest, ManyProductsAreSeveralQuestions) {
  const std::vector<std::string> ids(250, "x.a");
  const auto products = amazon.FetchProducts(ids).Result().SuccessValue();
  EXPECT_EQ(products.size(), 250u);
  EXPECT_EQ(products.back(), (StoreProduct{"x.a", "Coins", "Many", "4,99 €", "XXX", {}}));
  EXPECT_THAT(shelf->questions, ElementsAre(100, 100, 50));
  // The first fetch has used questions 1 to 3. The second uses 4 to 6, so its middle one breaks,
  // and that alone makes the whole fetch fail.
  shelf->broken = 5;
  EXPECT_EQ(amazon.FetchProducts(ids).Result().ErrorValue(), StoreProductsError::InvalidResponse);
  EXPECT_EQ(amazon.FetchCountry().Result().SuccessValue().Code, "DEU");
  shelf->knows_player = false;
  EXPECT_FALSE(amazon.FetchCountry().Result().IsSuccessful());
}

TEST_F(AmazonStoreTest, TwoCodesMeanThatThePlayerHasChangedTheirMind) {
  for (const int code : {0, 10000}) {
    shelf->purchase.status.error_code = code;
    EXPECT_EQ(Buy(), "Cancelled ");
  }
  shelf->purchase.status.error_code = AmazonBilling::PurchaseFailed;
  EXPECT_EQ(Buy(),
            "Failed OnPurchaseCallback exception occurred: Amazon native purchase response failed "
            "ResponseCode=10008. error=amazon_purchase_failure, category=purchase_exception");
}

TEST_F(AmazonStoreTest, ReceiptsOfTestsSaySo) {
  // Until the store has connected, its flag says that this is no sandbox, and the check below
  // would fail.
  amazon.Connect();
  shelf->purchase.status.is_ok = true;
  // The three sales come by the three roads that a sale can take: the purchase itself, the
  // listener and the list of what is owned.
  std::vector sales{amazon.Buy(PurchaseRequest("x.a")).Result()};
  const Engine::Handle listening = amazon.OnSale([&](const Sale& sale) { sales.push_back(sale); });
  shelf->approved.Call(shelf->purchase);
  sales.push_back(amazon.FetchOwned().Result().at(0));
  ASSERT_EQ(sales.size(), 3u);
  for (const Sale& sale : sales) EXPECT_TRUE(sale.Purchase.Proof.GetBool("sandbox"));
}

}  // namespace
}  // namespace Qorvel::Payments
