#pragma once

#include <memory>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/clock.h"
#include "purchases/catalog/kept_text.h"
#include "purchases/catalog/purchasable_item.h"

namespace Qorvel::Payments {

/// What was on sale, and since when.
struct CachedCatalog {
  std::vector<PurchasableItem> Items;
  Engine::UtcTime Time;
};

/// Why there is no catalogue of an earlier launch.
enum class CatalogCacheError { Unknown = -1, NoCacheFound = -2 };

/// Keeps the last offer, so that the shop has something to show before the network answers.
class CatalogCache {
 public:
  explicit CatalogCache(std::shared_ptr<KeptText> text) : _text(std::move(text)) {}

  Core::Util::Result<CachedCatalog, CatalogCacheError> Load() const;
  Engine::Task<Core::Util::Result<>> Save(CachedCatalog catalog) const;

 private:
  const std::shared_ptr<KeptText> _text;
};

}  // namespace Qorvel::Payments
