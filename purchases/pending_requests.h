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
/// a purchase is known by its request whenever the store delivers it; but no request is kept for
/// more than 30 days. What can't be saved is kept in memory alone.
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

  /// The request that a purchase belongs to: the one that it was found for before, or else the last
  /// one for this product that has no purchase yet. From then on they belong together.
  std::optional<PurchaseRequest> FindFor(const StorePurchase& purchase);

 private:
  struct Pending {
    PurchaseRequest Request;
    /// The id of its purchase; empty until the store has told of one.
    std::string Purchase;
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
};

}  // namespace Qorvel::Payments
