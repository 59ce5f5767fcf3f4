#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/runtime/listeners.h"
#include "purchases/payments_service.h"
#include "purchases/purchase_news.h"
#include "services/taxonomy.h"

namespace Qorvel::Payments {

using Qdk::Services::Track::Taxonomy;

/// Reports purchases: each step to telemetry, each change of their state to the game, and failures
/// to the payments service. For the main thread.
class PurchaseReporter {
 public:
  using Milliseconds = std::chrono::milliseconds;
  /// A count for telemetry. The value is 1 unless it is a duration.
  using Count =
      std::function<void(const Taxonomy& step, const std::string& attribute, std::int64_t value)>;

  PurchaseReporter(Count count, std::shared_ptr<PaymentsService> payments);

  /// "s-" and an id of its own for each launch.
  const std::string& SessionId() const { return _session_id; }

  /// `purchase` is null when the store hasn't sold anything.
  void Tell(const PurchaseNews& news, const StorePurchase* purchase = nullptr);
  Engine::Handle OnNews(std::function<void(const PurchaseNews&)> listener);

  /// Turns "a.b.c" into "c.b.a", in at most 45 characters, as telemetry wants product ids.
  static std::string NameOf(const std::string& product_id);
  /// "purchase", the step, the product, and what else there is to say.
  void CountPurchase(const char* step, const std::string& product_id, const std::string& attribute,
                     const std::string& family = {}, const std::string& genus = {},
                     std::optional<Milliseconds> duration = {}) const;
  /// "finishPurchase", likewise.
  void CountFinish(const char* step, const std::string& product_id, const std::string& attribute,
                   const std::string& family, const std::string& transaction_id,
                   std::optional<Milliseconds> duration = {}) const;
  void CountStep(const Taxonomy& step, const std::string& attribute,
                 std::optional<Milliseconds> duration = {}) const;

 private:
  const Count _count;
  const std::shared_ptr<PaymentsService> _payments;
  const std::string _session_id;
  Engine::Listeners<const PurchaseNews&> _news;
};

}  // namespace Qorvel::Payments
