#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/device/billing.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "purchases/catalog/purchasable_item.h"
#include "purchases/catalog/purchase_settings.h"
#include "services/taxonomy.h"

namespace Qorvel::Payments {

/// Opens the store of the phone, and asks it for what it knows. It may never answer: then whoever
/// asks hears so when the time is up. For the main thread.
class PhoneStore : public std::enable_shared_from_this<PhoneStore> {
 public:
  template <class T>
  using Answer = Engine::Task<Core::Util::Result<T, std::string>>;
  using Count = std::function<void(const Qdk::Services::Track::Taxonomy& step)>;

  static constexpr auto NoAnswer = "The store of the phone doesn't answer.";

  PhoneStore(std::shared_ptr<Engine::Billing> billing, PurchaseSettings settings, Count count);

  /// True when it can sell. Each call tries anew, unless somebody does already.
  Engine::Task<bool> Open();
  /// Tries anew in any case: what is under way may never get its answer.
  Engine::Task<bool> Reopen();
  bool IsOpen() const;
  /// Called each time, just before it counts as open.
  Engine::Handle OnOpen(std::function<void()> listener) { return _opened.Add(std::move(listener)); }

  Answer<std::map<std::string, StoreProduct>> FetchProducts(std::vector<std::string> ids) const;
  /// Everything that is paid for and not consumed.
  Answer<Engine::Billing::Purchases> FetchOwned() const;
  /// All that the player has ever bought for good.
  Answer<Engine::Billing::Purchases> Reclaim();
  Engine::Task<Core::Util::Result<>> Consume(std::string token, std::string type);

 private:
  Engine::Task<bool> TryToOpen();

  const std::shared_ptr<Engine::Billing> _billing;
  const PurchaseSettings _settings;
  const Count _count;
  std::optional<Engine::Task<bool>> _opening;
  Engine::Listeners<> _opened;
};

}  // namespace Qorvel::Payments
