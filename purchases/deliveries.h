#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <stop_token>
#include <string>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "purchases/completed_purchase.h"
#include "purchases/payments_service.h"
#include "purchases/pending_requests.h"
#include "purchases/purchase_reporter.h"
#include "purchases/stores/phone_store.h"

namespace Qorvel::Payments {

/// Everything that players have paid for and that isn't finished. Whatever happens, even the end of
/// the program at any moment, each purchase is booked once, shown once, and then finished in the
/// store, which forgets nothing until that. It waits while somebody else than its buyer is signed
/// in; what guests have paid goes to the account that follows theirs. For the main thread.
class Deliveries : public std::enable_shared_from_this<Deliveries> {
 public:
  struct Parts {
    std::shared_ptr<PhoneStore> Store;
    std::shared_ptr<PaymentsService> Payments;
    std::shared_ptr<PurchaseReporter> Reporter;
    /// Where requests are kept, and were by older versions of the game.
    std::shared_ptr<KeptText> Requests;
    std::shared_ptr<KeptText> OlderRequests;
    /// Once a stop is requested, neither the store nor the services are asked for anything.
    std::stop_token End;
  };

  Deliveries(Parts parts, PurchaseSettings settings);

  /// Takes note of what the store is asked for now. The last purchase of this product is finished
  /// first, since the store wouldn't sell another one.
  Engine::Task<> Expect(PurchaseRequest request);
  /// What has become of `request`, or of a sale that nobody waits for. The store may tell of the
  /// same one several times. The task ends when the player needn't wait any longer.
  Engine::Task<PurchaseResult> Take(Sale sale, std::optional<PurchaseRequest> request = {});
  /// Forgets the requests for all products but `in_flight`, because the store doesn't know them any
  /// more, and `in_sale`, because it may not know them yet. Does nothing when the store can't tell
  /// what is in flight. Returns that.
  std::set<std::string> ForgetLostRequests(std::optional<std::set<std::string>> in_flight,
                                           std::set<std::string> in_sale);
  /// Handles every purchase that the store says is paid and not finished.
  Engine::Task<> TakeOwned();
  /// Goes on with the purchases of the player who has just signed in.
  void GreetPlayer();
  /// The request that a purchase of this product belongs to. Empty when there is none.
  std::string FindRequestId(const std::string& product_id) const {
    return _requests.FindId(product_id);
  }

  Engine::Handle OnPurchaseCompleted(std::function<void(const CompletedPurchase&)> listener);
  /// Tells the game about purchases that it hasn't finished, and the store about those that the
  /// game has shown.
  void TellOfCompleted();
  Engine::Task<Core::Util::Result<>> FinishTransaction(std::string transaction_id);

  /// How many purchases have receipts that aren't validated yet.
  std::size_t ValidatingCount() const {
    return std::ranges::count(_taken, false, [](const auto& one) { return one.second.IsBooked; });
  }
  /// How many completed purchases aren't finished.
  std::size_t CompletedCount() const { return _completed.size(); }

 private:
  using Ending = Engine::TaskCompletionSource<PurchaseResult>;
  using Validated = Core::Util::Result<ValidatedPurchase, ValidationError>;

  struct Taken {
    StorePurchase Purchase{};
    Ending End{};
    bool IsBooked = false;
    /// Its buyer isn't signed in.
    bool IsWaiting = false;
  };
  struct Completion {
    CompletedPurchase Shown;
    StorePurchase Purchase;
    /// "consumable", "durable" or "subscription".
    std::string Type;
    std::optional<PurchaseRequest> Request;
    /// Set once the game has shown it. The store may not know yet.
    std::optional<Engine::Task<Core::Util::Result<>>> Finishing;
  };

  /// False for goods of somebody else, and while nobody is signed in.
  bool IsForPlayer(const StorePurchase& purchase) const;
  bool IsUnfinished(const std::string& product_id) const;
  /// True when the store won't sell the product, and the player doesn't get the last one either.
  bool IsBlocked(const std::string& product_id) const;
  void TakeSimulation(const Sale& sale, std::optional<PurchaseRequest>& request);
  Engine::Task<PurchaseResult> TakePaid(const StorePurchase& purchase);
  Engine::Task<> Validate(StorePurchase purchase, Ending ending);
  /// Has the purchase booked, and tells of it.
  Engine::Task<Core::Util::Result<ValidationError>> Save(
      const StorePurchase& purchase, const std::optional<PurchaseRequest>& request);
  Engine::Task<Validated> AskPayments(const StorePurchase& purchase,
                                      const std::optional<PurchaseRequest>& request) const;
  PurchaseResult GiveUp(const StorePurchase& purchase,
                        const std::optional<PurchaseRequest>& request, ValidationError reason);
  void Complete(const StorePurchase& purchase, std::optional<PurchaseRequest> request,
                ValidatedPurchase validated);
  static Engine::Task<> TellNextFrame(std::weak_ptr<Deliveries> deliveries);
  Engine::Task<Core::Util::Result<>> Finish(std::string transaction_id);

  const Parts _parts;
  const PurchaseSettings _settings;
  PendingRequests _requests;
  /// What the store has sold in this launch, by the ids of the purchases.
  std::map<std::string, Taken> _taken;
  /// What isn't finished, by transaction.
  std::map<std::string, Completion> _completed;
  /// The products of receipts that were refused: their store won't sell another one.
  std::set<std::string> _refused;
  Engine::Listeners<const CompletedPurchase&> _purchase_completed;
};

}  // namespace Qorvel::Payments
