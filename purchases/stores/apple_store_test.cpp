/*
 * Checks how the Apple store turns the billing adapter's answers into sales, products and
 * telemetry, without a device. A hand-made adapter returns finished tasks, so that a result can be
 * read right after the call. The first test puts a transaction into it and buys; the second fires
 * its listeners for failed finishes and looks at the step that comes out.
 */
#include "purchases/stores/apple_store.h"

#include <gmock/gmock.h>

#include "engine/runtime/listeners.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

using Engine::AppleBilling;
using Engine::Task;

/// Answers each purchase at once.
class Queue final : public AppleBilling {
 public:
  void Start() override {}
  Task<Products> FetchProducts(std::vector<std::string>) override {
    return Task<Products>::Done(
        {.is_ok = true, .products = {{"x.a", "Coins", "Many", "4,99 €", "EUR", "4.99"}}});
  }
  Task<Transaction> Buy(std::string, std::string) override {
    return Task<Transaction>::Done(transaction);
  }
  void Finish(std::string) override {}
  Task<std::optional<std::string>> RefreshReceipt() override {
    return Task<std::optional<std::string>>::Done(std::nullopt);
  }
  // The braces make an empty optional, not an empty set: this adapter can't tell what is being
  // bought.
  std::optional<std::set<std::string>> ProductsInFlight() const override { return {}; }
  std::string CountryOfPurchase() const override { return ""; }
  Engine::Handle OnTransaction(std::function<void(const Transaction&)>) override { return {}; }

  Engine::Handle OnFinishFailed(std::function<void(const std::string&)> listener) override {
    return finish_failed.Add(std::move(listener));
  }

  Transaction transaction;
  Engine::Listeners<const std::string&> finish_failed;
};

TEST(AppleStore, SpeaksThroughItsStates) {
  const Testing::SteppedLoop main;
  using enum AppleBilling::Transaction::State;
  const auto queue = std::make_shared<Queue>();
  AppleStore apple(queue);
  EXPECT_EQ(
      apple.FetchProducts({"x.a"}).Result().SuccessValue().at(0),
      (StoreProduct{"x.a", "Coins", "Many", "4,99 €", "EUR", *Core::Util::Decimal::Parse("4.99")}));
  // The expected text is the state, a space and the message, so a case without a message ends in a
  // space. Error 2 means a cancelled purchase only together with its domain: without
  // "SKErrorDomain" the same number is a failure.
  const struct {
    AppleBilling::Transaction answer;
    const char* meaning;
  } cases[] = {
      {{.state = Purchasing}, "Unknown "},
      {{.state = Purchased}, "Completed "},
      {{.state = Restored}, "Completed "},
      {{.state = Deferred}, "PendingApproval "},
      {{.state = Failed, .error_code = 2, .error_domain = "SKErrorDomain"}, "Cancelled "},
      {{.state = Failed, .error_code = 2}, "Failed SKError=2, Domain=, Message=unknown"},
  };
  for (const auto& [answer, meaning] : cases) {
    queue->transaction = answer;
    const Sale sale = apple.Buy(PurchaseRequest("x.a")).Result();
    EXPECT_EQ(Core::ToText(sale.State) + ' ' + sale.Message, meaning);
  }
}

TEST(AppleStore, TellsTelemetryWhenItDoesNotTakeTheEndOfAPurchase) {
  const auto queue = std::make_shared<Queue>();
  AppleStore apple(queue);
  Taxonomy told;
  const auto listening = apple.OnStep([&](const Taxonomy& step) { told = step; });
  // The text given here comes out as the last field of the step.
  queue->finish_failed.Call("5");
  EXPECT_EQ(told, (Taxonomy{"finishPurchase", "failed", "error_domain", "5"}));
}

}  // namespace
}  // namespace Qorvel::Payments
