#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "purchases/catalog/kept_text.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/sale.h"

namespace Qorvel::Payments {

/// What the game has asked the store for and hasn't finished yet. It outlives the program, so that
/// a purchase is known by its request whenever the store delivers it. A request without a purchase
/// is kept for 30 days. What can't be saved is kept in memory alone.
class PendingRequests {
 public:
  /// `older` is where earlier versions of the game have kept a list. `store` is the name of the
  /// store that is used now. Purchases from other stores never belong to its requests.
  PendingRequests(std::shared_ptr<KeptText> text, std::shared_ptr<KeptText> older,
                  std::string store);

  void Add(PurchaseRequest request);
  void Remove(const std::string& request_id);
  /// Removes and returns requests without a purchase, except those for `products`.
  std::vector<PurchaseRequest> RemoveWithout(const std::set<std::string>& products);
  void SetShown(const std::string& request_id);
  /// Gives the account all requests that have no payer yet.
  void GiveTo(const std::string& account);

  /// The request that a purchase belongs to: the one that it was found for before, or else the last
  /// one for this product that began before the purchase and has none yet; for any product, if the
  /// purchase names none. From then on they belong together.
  std::optional<PurchaseRequest> FindFor(const StorePurchase& purchase);
  /// For a purchase that the store has named as its answer to the request.
  void SetPurchase(const std::string& request_id, const StorePurchase& purchase);
  /// The id of the request that has a purchase of this product. Empty when there is none.
  std::string FindId(const std::string& product_id) const;
  /// Empty when it isn't known, or is whoever is signed in.
  std::string PayerOf(const StorePurchase& purchase) const;

  // Purchases that the store tells of at every start, because players own them for good.

  void SetFinished(const StorePurchase& purchase);
  bool IsFinished(const StorePurchase& purchase) const {
    return _finished.contains(purchase.TransactionId);
  }

 private:
  struct Pending {
    PurchaseRequest Request;
    /// The id of its purchase; empty until the store has told of one.
    std::string Purchase;

    bool Has(const StorePurchase& purchase) const {
      return !Purchase.empty() && (Purchase == purchase.Id() || Purchase == purchase.TransactionId);
    }
  };

  void Load();
  void TakeOverOlderList(KeptText& older);
  /// None when the text isn't a request.
  static std::optional<Pending> Read(const Core::JsonUtil::JsonValue& written,
                                     std::string purchase);
  void DropOld();
  bool Save();

  const std::shared_ptr<KeptText> _text;
  const std::string _store;
  std::vector<Pending> _pending;
  /// The transactions of purchases for good.
  std::set<std::string> _finished;
};

}  // namespace Qorvel::Payments
