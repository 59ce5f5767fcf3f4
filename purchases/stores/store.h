#pragma once

#include <array>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/sale.h"
#include "services/taxonomy.h"

namespace Qorvel::Payments {

using Qdk::Services::Track::Taxonomy;

/// Why a store doesn't tell its prices.
enum class StoreProductsError {
  EmptyResponse = -2210,
  InvalidResponse = -2220,
  CouldNotReachStore = -2230,
  InvalidRequest = -2240
};

/// Where a player pays.
struct StoreCountry {
  /// Three letters. Empty when only the payments service can know.
  std::string Code;
  /// The payments service needn't be asked.
  bool IsSure = false;
};

/// The place where players pay. Each store translates its own terms into those of the purchaser. A
/// store doesn't know the maker's services, and sets no time limits: a task may fail, or never end,
/// when the store goes away meanwhile. For the main thread.
class Store {
 public:
  template <class T>
  using Answer = Engine::Task<Core::Util::Result<T, std::string>>;
  using Products = Engine::Task<Core::Util::Result<std::vector<StoreProduct>, StoreProductsError>>;

  virtual ~Store() = default;

  virtual Engine::Task<Core::Util::Result<>> Connect() = 0;
  /// Those that it knows. Of two with the same id, the first counts.
  virtual Products FetchProducts(std::vector<std::string> ids) = 0;
  /// Shows the player the price.
  virtual Engine::Task<Sale> Buy(PurchaseRequest request) = 0;
  /// Everything that is paid for and not finished.
  virtual Engine::Task<std::vector<Sale>> FetchOwned() = 0;
  /// The player has got what they paid for. `type` is "consumable", "durable" or "subscription".
  virtual Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) = 0;

  /// Tells of sales that nobody waits for, as when somebody else has approved them.
  virtual Engine::Handle OnSale(std::function<void(const Sale&)> listener) = 0;

  // What only some stores can do.

  /// The receipts of all that the player has ever bought for good.
  virtual Answer<std::vector<StorePurchase>> FetchReceipts();
  /// Fails unless the maker's shop on the web is for players of this store, too.
  virtual Answer<StoreCountry> FetchCountry();
  /// What is being bought right now. None when the store can't tell.
  virtual std::optional<std::set<std::string>> ProductsInFlight() const { return {}; }
  /// What telemetry is told when the store takes too long to connect.
  virtual const char* TimeoutText() const { return "Initialize timeout occurred."; }
  /// Tells of what telemetry counts in this store alone, as when a connection is lost.
  virtual Engine::Handle OnStep(std::function<void(const Taxonomy& step)> listener);
};

}  // namespace Qorvel::Payments

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Payments::StoreProductsError> =
    std::array{Qorvel::Payments::StoreProductsError::EmptyResponse,
               Qorvel::Payments::StoreProductsError::InvalidResponse,
               Qorvel::Payments::StoreProductsError::CouldNotReachStore,
               Qorvel::Payments::StoreProductsError::InvalidRequest};
