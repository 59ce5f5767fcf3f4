#include "game/meta/shop/store_system.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <string>
#include <utility>

#include "core/text/text.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Systems::Store {

using Qorvel::Payments::CompletedPurchase;
using Qorvel::Payments::PurchaseEnd;
using Qtr::Systems::Logging::QtrLogger;

StoreSystem::StoreSystem(Qorvel::Payments::InAppPurchaser& purchaser)
    : _purchaser(purchaser),
      _finishing(purchaser.OnPurchaseCompleted([this](const CompletedPurchase& purchase) {
        _purchaser.FinishTransaction(purchase.TransactionId);
      })) {}

std::vector<StoreSystem::PurchasableItem> StoreSystem::Offer(std::string_view tag) const {
  const std::string episode = "ep" + std::to_string(Data::UserDataModel::Current().EpisodeIndex());
  std::multimap<Qorvel::Core::Util::Decimal, PurchasableItem> by_price;
  for (const PurchasableItem& item : _purchaser.PurchasableItems()) {
    const auto has = [&tags = item.Tags](std::string_view needed) {
      return std::ranges::find(tags, needed) != tags.end();
    };
    if (has("live") && has(episode) && has(tag)) by_price.emplace(item.PriceAmount, item);
  }
  const auto items = by_price | std::views::values;
  return {items.begin(), items.end()};
}

Engine::Task<std::optional<CompletedPurchase>> StoreSystem::Purchase(PurchasableItem item) {
  Qorvel::Payments::PurchaseRequest request(item);
  std::optional<CompletedPurchase> completed;
  const Engine::Handle listening = _purchaser.OnPurchaseCompleted(
      [&completed, id = request.RequestId](const CompletedPurchase& purchase) {
        if (purchase.RequestId == id) completed = purchase;
      });
  QtrLogger::Info("[StoreController]::PurchaseItem: Attempting to purchase " + item.ProductCode);
  const auto end = co_await _purchaser.Purchase(std::move(request));
  if (end.IsSuccessful()) {
    QtrLogger::Info(Qorvel::Core::Format("[StoreController]::Purchase of {0}: {1}", item.ProductId,
                                         end.SuccessValue()));
  } else {
    QtrLogger::Error(Qorvel::Core::Format("[StoreController]::Purchase of {0} failed: {1}",
                                          item.ProductId, end.ErrorInfo()->Message()));
  }
  co_return completed;
}

}  // namespace Glintara::Systems::Store
