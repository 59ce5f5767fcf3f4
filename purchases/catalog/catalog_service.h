#pragma once

#include <array>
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

/// Why there is no catalogue. Telemetry counts these by name.
enum class CatalogError {
  RequestFailed = -2100,
  EmptyResponse = -2110,
  InvalidResponse = -2120,
  InvalidDigest = -2130,
  NoProducts = -2140
};
using CatalogResult = Core::Util::Result<Catalog, CatalogError>;

/// Downloads the list of everything that the game sells, and makes sure that the maker wrote it.
/// For the main thread.
class CatalogService {
 public:
  CatalogService(std::shared_ptr<Core::Net::WebClientBase> web_client, PurchaseSettings settings)
      : _web_client(std::move(web_client)), _settings(std::move(settings)) {}

  /// Asks again when the server is in trouble. Cancelled when the program is about to end.
  Engine::Task<CatalogResult> Fetch() const;
  /// The digest covers the list as `Json::Serialize` writes it, not the bytes of the file.
  CatalogResult Parse(std::string_view text) const;

 private:
  const std::shared_ptr<Core::Net::WebClientBase> _web_client;
  const PurchaseSettings _settings;
};

}  // namespace Qorvel::Payments

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Payments::CatalogError> = std::array{
    Qorvel::Payments::CatalogError::RequestFailed, Qorvel::Payments::CatalogError::EmptyResponse,
    Qorvel::Payments::CatalogError::InvalidResponse, Qorvel::Payments::CatalogError::InvalidDigest,
    Qorvel::Payments::CatalogError::NoProducts};
