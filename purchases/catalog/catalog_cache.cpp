#include "purchases/catalog/catalog_cache.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Payments {

using Core::Util::Result;
namespace TimeUtil = Core::Util::TimeUtil;

namespace {

struct CacheFile {
  std::optional<std::int64_t> Timestamp;
  std::optional<std::vector<PurchasableItem>> Items;

  static void Members(auto& r, auto&& member) {
    member("timestamp", r.Timestamp);
    member("catalog", r.Items);
  }
};

}  // namespace

std::optional<CachedCatalog> CatalogCache::Load() const {
  const auto json = Core::JsonUtil::Json::Deserialize(_text->Read().value_or(""));
  const auto* object = json.As<Core::JsonUtil::JsonObject>();
  if (!object) return {};
  auto file = FromObject<CacheFile>(*object);
  if (!file.Timestamp || !file.Items) return {};
  std::erase_if(*file.Items, [](const PurchasableItem& item) { return !item.IsValid(); });
  return CachedCatalog{.Items = *std::move(file.Items),
                       .Time = TimeUtil::TimestampToDateTime(static_cast<double>(*file.Timestamp))};
}

Result<> CatalogCache::Save(const CachedCatalog& catalog) const {
  const CacheFile file{.Timestamp = TimeUtil::DateTimeToTimestamp(catalog.Time),
                       .Items = catalog.Items};
  return _text->Write(ToJson(file));
}

}  // namespace Qorvel::Payments
