#pragma once

#include <filesystem>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/clock.h"
#include "purchases/catalog/purchasable_item.h"

namespace Qorvel::Payments {

/// What was on sale, and since when.
struct CachedCatalog {
  std::vector<PurchasableItem> Items;
  Engine::UtcTime Time;
};

/// Keeps the last offer in a file, so that the shop has something to show before the network
/// answers.
class CatalogCache {
 public:
  explicit CatalogCache(std::filesystem::path file) : _file(std::move(file)) {}

  /// None when there is no file, or one that can't be read.
  std::optional<CachedCatalog> Load() const;
  Core::Util::Result<> Save(const CachedCatalog& catalog) const;

 private:
  const std::filesystem::path _file;
};

}  // namespace Qorvel::Payments
