/*
 * Downloads the catalogue and turns it into products. Fetch sends the request, with retries, and
 * hands the bytes to Parse, which can also be used alone on a text. Parse checks the digest before
 * it reads any product, and a catalogue without a single valid product counts as a failure.
 */
#include "purchases/catalog/catalog_service.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/crypto_util.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;
using Core::Net::WebResult;
using Core::Util::Fail;
namespace CryptoUtil = Core::Util::CryptoUtil;
namespace Json = Core::JsonUtil::Json;
namespace TimeUtil = Core::Util::TimeUtil;

Engine::Task<CatalogResult> CatalogService::Fetch() const {
  const auto url = _settings.CatalogUrl();
  // The helper gets a function because each attempt needs a request of its own. It holds copies of
  // the client, the address and the timeout.
  Core::Tasks::RetryHelper<WebResult> attempts(
      [web_client = _web_client, url, timeout = _settings.CatalogTimeout] {
        const auto request = web_client->CreateRequest(Core::Net::WebMethod::Get, url);
        if (!request) return Engine::Task<WebResult>::Cancelled();  // the program is about to end
        request->SetTimeoutTimeSpan(timeout);
        return request->Send();
      },
      _settings.Catalog);
  const WebResult result = co_await attempts.RunTask();
  if (!result.IsSuccessful()) {
    co_return Fail(CatalogError::RequestFailed,
                   Format("Web request Error downloading the catalog at: {0}. Result={1}, "
                          "code=s3_catalog_failure, category=s3_request_failed",
                          url, result),
                   result.ErrorInfo());
  }
  co_return Parse(result.Response()->Bytes());
}

CatalogResult CatalogService::Parse(std::string_view text) const {
  if (text.empty()) {
    return Fail(CatalogError::EmptyResponse,
                Format("Catalog response is empty. Check S3 content at: {0}. "
                       "code=s3_catalog_failure, category=s3_response_null_or_empty",
                       _settings.CatalogUrl()));
  }
  const JsonValue json = Json::Deserialize(text);
  const auto* file = json.As<JsonObject>();
  if (!file) {
    return Fail(CatalogError::InvalidResponse,
                "Could not parse the catalog response. code=s3_catalog_failure, "
                "category=s3_catalog_invalid");
  }

  // A missing list is treated as an empty one: it still has to pass the digest and then ends as
  // NoProducts.
  const auto* found = file->Find<JsonArray>("catalog");
  const JsonArray& list = found ? *found : JsonArray();
  // The digest covers the list as serialized again, so the spacing of the download doesn't matter,
  // but the serializer has to give the same text that was signed.
  const std::string digest = CryptoUtil::ToHexadecimal(
      CryptoUtil::ComputeHMACSHA256Hash(_settings.ClientSharedKey, Json::Serialize(list)));
  const std::string given = file->GetString("digest");
  // Without a key, no catalogue is accepted, whatever its digest. The given digest may be in
  // capitals.
  if (_settings.ClientSharedKey.empty() || Engine::InLowerCase(given) != digest) {
    return Fail(CatalogError::InvalidDigest,
                Format("Invalid catalog digest. code=s3_catalog_failure "
                       "category=s3_catalog_invalid_digest digest={0}",
                       given));
  }

  // The current time stands in if the file names no time of its own.
  Catalog catalog{.Time = TimeUtil::CurrentDateTime()};
  if (const auto* time = file->Find<std::int64_t>("generatedTimestamp")) {
    catalog.Time = TimeUtil::TimestampToDateTime(static_cast<double>(*time));
  }
  for (const JsonValue& element : list) {
    const auto* object = element.As<JsonObject>();
    if (!object) continue;
    auto product = FromObject<CatalogProduct>(*object);
    // A missing or empty period means that there is none. Without this, a product with
    // "billing_period": {} would fail the next check for its lack of a unit.
    if (object->GetDictionary("billing_period").IsEmpty()) product.BillingPeriod.reset();
    // An unknown unit rejects the whole catalogue, while a product that is invalid in another way
    // is merely left out.
    if (product.BillingPeriod && !product.BillingPeriod->IsValid()) {
      return Fail(CatalogError::InvalidResponse,
                  "A product of the catalog has an unknown unit of time: " + product.ProductCode);
    }
    if (product.IsValid()) catalog.Products.push_back(std::move(product));
  }
  if (catalog.Products.empty()) return Fail(CatalogError::NoProducts);
  return catalog;
}

}  // namespace Qorvel::Payments
