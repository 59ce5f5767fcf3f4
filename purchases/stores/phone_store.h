#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/runtime/listeners.h"
#include "purchases/catalog/purchase_settings.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// Opens a store and sends it requests. The store may never answer: then most tasks end with an
/// error when their time is up. For the main thread.
class PhoneStore : public std::enable_shared_from_this<PhoneStore> {
 public:
  template <class T>
  using Answer = Store::Answer<T>;
  using Products =
      Engine::Task<Core::Util::Result<std::map<std::string, StoreProduct>, StoreProductsError>>;
  using Count = std::function<void(const Taxonomy& step)>;

  static constexpr auto NoAnswer = "The store doesn't answer.";

  /// `wait_for_player` ends when somebody is signed in: before that, the store stays closed.
  PhoneStore(std::shared_ptr<Store> store, PurchaseSettings settings, Count count,
             std::function<Engine::Task<>()> wait_for_player);

  /// True when it can sell. Each call tries anew, unless somebody does already.
  Engine::Task<bool> Open();
  /// Tries anew in any case: what is under way may never get its answer.
  Engine::Task<bool> Reopen();
  bool IsOpen() const;
  /// It couldn't be opened because it said nothing.
  bool IsSilent() const { return _is_silent; }
  const char* WhyClosed() const {
    return _is_silent ? "Store init timed out." : "Store failed to initialize.";
  }
  /// The same for a log: `step` is telemetry's name for what has to do without the store.
  std::string DescribeClosed(const char* step, const std::string& details = {}) const;
  /// Called each time, just before it counts as open.
  Engine::Handle OnOpen(std::function<void()> listener) { return _opened.Add(std::move(listener)); }

  /// Cancelled when the time is up.
  Products FetchProducts(std::vector<std::string> ids) const;
  /// Ends when the store has decided, however long that takes, and never if its answer is lost.
  Engine::Task<Sale> Buy(PurchaseRequest request) const;
  /// Tells of sales that nobody waits for.
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) {
    return _store->OnSale(std::move(listener));
  }
  /// Everything that is paid for and not finished.
  Answer<std::vector<Sale>> FetchOwned() const;
  /// What is being bought right now. None when the store can't tell.
  std::optional<std::set<std::string>> ProductsInFlight() const {
    return _store->ProductsInFlight();
  }
  /// The receipts of all that the player has ever bought for good.
  Answer<std::vector<StorePurchase>> FetchReceipts();
  Answer<StoreCountry> FetchCountry() const;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) const;

 private:
  Engine::Task<bool> TryToOpen();

  const std::shared_ptr<Store> _store;
  const PurchaseSettings _settings;
  const Count _count;
  const std::function<Engine::Task<>()> _wait_for_player;
  std::optional<Engine::Task<bool>> _opening;
  bool _is_silent = false;
  Engine::Listeners<> _opened;
  const Engine::Handle _counting;
};

}  // namespace Qorvel::Payments
