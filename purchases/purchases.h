#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <set>
#include <stop_token>
#include <string>
#include <utility>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "purchases/offer.h"
#include "purchases/payments_service.h"
#include "purchases/purchase_book.h"
#include "purchases/purchase_reporter.h"
#include "purchases/stores/phone_store.h"

namespace Qorvel::Payments {

/// The life of every purchase, stage by stage: `purchases.cpp` tells it from the player's wish to
/// the end. Whatever happens, even the end of the program at any moment, each one is paid once,
/// booked once, and shown once, to its buyer. It is finished in the store once it is shown, or at
/// once when somebody else is signed in, who may want to buy the same. What guests have paid goes
/// to the account that follows theirs. For the main thread.
class Purchases : public std::enable_shared_from_this<Purchases> {
 public:
  struct Parts {
    std::shared_ptr<PhoneStore> Store;
    std::shared_ptr<PaymentsService> Payments;
    std::shared_ptr<PurchaseReporter> Reporter;
    std::shared_ptr<Payments::Offer> Offer;
    /// Where requests are kept, and were by older versions of the game.
    std::shared_ptr<KeptText> Requests;
    std::shared_ptr<KeptText> OlderRequests;
    /// Once a stop is requested, neither the store nor the services are asked for anything.
    std::stop_token End;
  };

  Purchases(Parts parts, PurchaseSettings settings);

  void Begin();
  /// What isn't finished goes on in the next launch.
  void End() {
    _listening.Clear();
    _pause.request_stop();
  }
  /// The player is back: maybe the store has news.
  void Resume();

  /// Lets the player pay, and ends when they needn't wait any longer. There is one purchase of a
  /// product at a time.
  Engine::Task<PurchaseResult> Buy(PurchaseRequest request, WebPlace web);
  Engine::Handle OnPurchaseCompleted(std::function<void(const CompletedPurchase&)> listener);
  /// The game has shown what was bought.
  Engine::Task<Core::Util::Result<>> FinishTransaction(std::string transaction_id);

  /// Whether the account is signed in. What has no payer is for whoever is.
  bool IsHere(const std::string& payer) const;

  /// How many purchases have come this far, and no further.
  std::size_t Count(Stage stage) const {
    return std::ranges::count(_book.Entries(), stage, [](const auto& one) { return one->Stage; });
  }

 private:
  using Entry = PurchaseBook::Entry;
  using Validated = Core::Util::Result<ValidatedPurchase, ValidationError>;

  /// Goes on with the purchases of the player who has just signed in.
  void GreetPlayer();
  /// Does what comes next for each purchase. Called now and then, so that whoever hasn't heard of
  /// one is told again.
  void GoOn();
  void GoOn(const Entry& purchase);
  /// The terms of the payments service, if nothing is in the way.
  Engine::Task<Core::Util::Result<PurchaseTerms, PurchaseError>> Prepare(
      const PurchaseRequest& request, const WebPlace& web);
  /// Forgets what the store has never heard of, if it can tell what is being bought right now.
  /// Returns that.
  std::set<std::string> ForgetLost();

  Engine::Task<> Ask(Entry purchase, WebPlace web);
  /// Hears of everything that is paid and not finished.
  Engine::Task<> TakeOwned();
  /// The store tells of a sale: as its answer to `asked`, or by itself, maybe several times.
  void Hear(Sale sale, const Entry& asked = {});
  /// The store hasn't sold anything, at least not yet.
  void EndUnsold(const Entry& purchase, const Sale& sale);
  /// If that is because an earlier receipt was refused, it is checked again.
  PurchaseResult ExplainUnsold(const Sale& sale, const std::string& product_id);
  void CountSimulation(const Sale& sale, const PurchaseRequest& request) const;

  Engine::Task<> Book(Entry purchase);
  /// Without waiting until it is time for the next attempt.
  void CheckReceiptsNow() { std::exchange(_pause, {}).request_stop(); }
  Engine::Task<Validated> CheckReceipt(const Purchase& purchase) const;
  void SetBooked(const Entry& purchase, ValidatedPurchase validated);
  void GiveUp(Purchase& purchase, ValidationError reason);

  void Show(const CompletedPurchase& goods, const PurchaseRequest& request = {}) const;

  Engine::Task<Core::Util::Result<>> Finish(const Entry& purchase);
  Engine::Task<Core::Util::Result<>> TellStore(Entry purchase);

  void Tell(const Purchase& purchase, PurchaseNews news) const;

  const Parts _parts;
  const PurchaseSettings _settings;
  PurchaseBook _book;
  /// How often somebody has begun to ask what the player owns: only the last attempt goes on.
  int _looks = 0;
  Engine::Task<> _last_look = Engine::Task<>::Done();
  /// Who is signed in, or was last.
  std::string _player;
  /// Ends the waits between two checks of the same receipt.
  std::stop_source _pause;
  Engine::Lifetime _listening;
  Engine::Listeners<const CompletedPurchase&> _purchase_completed;
};

}  // namespace Qorvel::Payments
