#include "backend/services/shop_api.h"

#include "backend/services/products.h"
#include "backend/world/client_settings.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/crypto_util.h"

namespace Glintara::Servers {

using Qorvel::Core::JsonUtil::JsonObject;
namespace CryptoUtil = Qorvel::Core::Util::CryptoUtil;
namespace JsonText = Qorvel::Core::JsonUtil::Json;

namespace {

struct CatalogAnswer {
  std::string Digest;
  std::int64_t Time = 0;
  std::vector<Product> Catalog;

  static void Members(auto& r, auto&& member) {
    member("digest", r.Digest);
    member("generatedTimestamp", r.Time);
    member("catalog", r.Catalog);
  }
};

}  // namespace

void ShopApi::AddTo(Router& router) {
  const std::string catalog = "/catalog/" + std::to_string(ClientSettings::AppId);
  for (const char* store : {"/GOOGLE_PLAY.json", "/AMAZON.json"}) {
    router.On("GET", catalog + store, [this](const WebCall&) { return Json(200, Catalog()); });
  }
  router.On("GET", "/iap/v3/subscriptions/GOOGLE_PLAY/getSubscriptionIntroPriceEligible",
            _identity.SignedIn([](const WebCall&, int) { return Json(200, "{}"); }));
}

// The client checks the digest of the list as it writes it itself.
std::string ShopApi::Catalog() const {
  CatalogAnswer answer{.Time = _world.Now(), .Catalog = Products()};
  const auto written = JsonText::Deserialize(Qorvel::ToJson(answer));
  const auto& list = *written.As<JsonObject>()->Find("catalog");
  answer.Digest = CryptoUtil::ToHexadecimal(
      CryptoUtil::ComputeHMACSHA256Hash(ClientSettings::CatalogKey, JsonText::Serialize(list)));
  return Qorvel::ToJson(answer);
}

}  // namespace Glintara::Servers
