#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/runtime/task.h"
#include "purchases/catalog/kept_text.h"
#include "purchases/completed_purchase.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/sale.h"

namespace Qorvel::Payments {

/// How far a purchase has come. `purchases.cpp` tells what happens in each stage.
enum class Stage { Wanted, Asked, Refused, Paid, Booked, Shown, Finished };

/// One purchase, from the player's wish to the end.
struct Purchase {
  using Ending = Engine::TaskCompletionSource<PurchaseResult>;

  /// What the game wanted. It has no id when nobody knows.
  PurchaseRequest Request;
  /// The id of what the store has sold. Empty until the store has told of it.
  std::string Id{};
  Payments::Stage Stage = Stage::Asked;

  // What only this launch knows: the store tells it again in the next.

  StorePurchase Sold{};
  CompletedPurchase Goods{};
  /// "consumable", "durable" or "subscription".
  std::string Type{};
  /// For the player who waits, if there is one.
  Ending End = Ended();
  bool IsBeingBooked = false;
  std::optional<Engine::Task<Core::Util::Result<>>> Finishing{};

  bool IsAwaited() const { return !End.Task().IsCompleted(); }
  /// The store has told of no purchase yet.
  bool IsUnanswered() const { return Stage == Stage::Asked && Id.empty(); }
  std::optional<PurchaseRequest> KnownRequest() const {
    return Request.RequestId.empty() ? std::nullopt : std::optional(Request);
  }

 private:
  static Ending Ended() {
    const Ending end;
    end.SetResult(PurchaseEnd::Pending);
    return end;
  }
};

/// Every purchase that the game knows. Those that it has asked for or shown, and not finished,
/// outlive the program, and so do goods that their buyers haven't seen, and the numbers of what is
/// bought for good. What can't be saved is kept in memory alone.
class PurchaseBook {
 public:
  using Entry = std::shared_ptr<Purchase>;

  /// `older` is where earlier versions of the game have kept a list. `store` is the name of the
  /// store that is used now. Purchases from other stores never belong to its requests.
  PurchaseBook(std::shared_ptr<KeptText> text, std::shared_ptr<KeptText> older, std::string store);

  /// From the oldest to the newest.
  const std::vector<Entry>& Entries() const { return _entries; }
  template <class Condition>
  Entry Find(Condition condition) const {
    for (const Entry& one : _entries) {
      if (condition(*one)) return one;
    }
    return nullptr;
  }

  /// Somebody begins to wait for a new purchase.
  Entry Want(PurchaseRequest request);
  /// The only place where a purchase gets further.
  void Reach(Purchase& purchase, Stage stage);
  void Forget(const Entry& purchase);
  /// Gives the account all that has no payer yet.
  void GiveTo(const std::string& account);

  /// Keeps the goods until their buyer is back, so that the purchase itself counts as shown.
  void KeepGoods(Purchase& purchase);
  const std::vector<CompletedPurchase>& KeptGoods() const { return _kept; }
  /// The buyer has seen them. False when they weren't kept.
  bool DropGoods(const std::string& transaction_id);

  /// The purchase that the store tells of. If it is a new one, it belongs to `asked`, when that is
  /// what the store answers; or else to the last request for this product (for any, if the store
  /// names none) that has no purchase yet, and rather to one that began minutes before it; or to
  /// nobody's.
  Entry FindSold(const StorePurchase& sold, const Entry& asked = {});

 private:
  void Load();
  void TakeOverOlderList(KeptText& older);
  /// Null when the text isn't a request.
  static Entry Read(const Core::JsonUtil::JsonValue& written, std::string id);
  Entry GuessRequest(const StorePurchase& sold) const;
  void DropOld();
  bool Save();

  const std::shared_ptr<KeptText> _text;
  const std::string _store;
  std::vector<Entry> _entries;
  std::vector<CompletedPurchase> _kept;
};

}  // namespace Qorvel::Payments
