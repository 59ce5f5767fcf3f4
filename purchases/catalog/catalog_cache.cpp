/*
 * Keeps a list of items with its time as JSON in a kept text, and reads it back. Load and Save
 * share the record CacheFile, so their keys can't drift apart. Failures come back as results.
 */
#include "purchases/catalog/catalog_cache.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Core::Util::Result;
namespace TimeUtil = Core::Util::TimeUtil;

namespace {

// Both are optional, so that a missing key differs from an empty catalogue or a time of 0.
struct CacheFile {
  std::optional<std::int64_t> Timestamp;
  std::optional<std::vector<PurchasableItem>> Items;

  static void Members(auto& r, auto&& member) {
    member("timestamp", r.Timestamp);
    member("catalog", r.Items);
  }
};

}  // namespace

Result<CachedCatalog, CatalogCacheError> CatalogCache::Load() const {
  const auto text = _text->Read();
  if (!text) return Fail(CatalogCacheError::NoCacheFound, "No cache found for the catalog.");
  const auto json = Core::JsonUtil::Json::Deserialize(*text);
  const auto* object = json.As<Core::JsonUtil::JsonObject>();
  // Text that isn't a JSON object gives an empty record, which then fails the same check as one
  // with missing keys.
  auto file = object ? FromObject<CacheFile>(*object) : CacheFile();
  if (!file.Timestamp || !file.Items) {
    return Fail(CatalogCacheError::Unknown, "Exception while loading the catalog.");
  }
  // An invalid item costs only itself. The list may end up empty, and that still counts as loaded.
  std::erase_if(*file.Items, [](const PurchasableItem& item) { return !item.IsValid(); });
  return CachedCatalog{.Items = *std::move(file.Items),
                       .Time = TimeUtil::TimestampToDateTime(static_cast<double>(*file.Timestamp))};
}

Engine::Task<Result<>> CatalogCache::Save(CachedCatalog catalog) const {
  const CacheFile file{.Timestamp = TimeUtil::DateTimeToTimestamp(catalog.Time),
                       .Items = std::move(catalog.Items)};
  const auto written = co_await _text->WriteLater(ToJson(file));
  if (written.IsSuccessful()) co_return written;
  co_return Fail("Exception while trying to save the catalog. " + written.ErrorInfo()->Message());
}

}  // namespace Qorvel::Payments
