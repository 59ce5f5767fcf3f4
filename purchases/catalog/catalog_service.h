#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/results/result.h"
#include "core/web/web_client_base.h"
#include "purchases/catalog/purchasable_item.h"
#include "purchases/catalog/purchase_settings.h"

namespace Qorvel::Payments {

struct Catalog {
  std::vector<CatalogProduct> Products;
  /// When the maker published it.
  Engine::UtcTime Time;
};

enum class CatalogError {
  RequestFailed,
  EmptyResponse,
  InvalidResponse,
  InvalidDigest,
  NoProducts
};
using CatalogResult = Core::Util::Result<Catalog, CatalogError>;

/// Downloads the list of everything that the game sells, and makes sure that the maker wrote it.
/// For the main thread.
class CatalogService {
 public:
  CatalogService(std::shared_ptr<Core::Net::WebClientBase> web_client, PurchaseSettings settings)
      : _web_client(std::move(web_client)), _settings(std::move(settings)) {}

  /// Never fails: what went wrong is in the result.
  Engine::Task<CatalogResult> Fetch() const;
  /// The digest covers the list as `Json::Serialize` writes it, not the bytes of the file.
  CatalogResult Parse(std::string_view text) const;

 private:
  const std::shared_ptr<Core::Net::WebClientBase> _web_client;
  const PurchaseSettings _settings;
};

}  // namespace Qorvel::Payments
