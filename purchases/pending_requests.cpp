#include "purchases/pending_requests.h"

#include <chrono>
#include <system_error>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "engine/storage/files.h"

namespace Qorvel::Payments {

using Core::JsonUtil::JsonObject;
namespace Json = Core::JsonUtil::Json;

namespace {

constexpr std::chrono::days Lifetime{30};

constexpr auto RequestsKey = "passthroughData";
constexpr auto PurchasesKey = "associated";

}  // namespace

PendingRequests::PendingRequests(std::filesystem::path file) : _file(std::move(file)) {
  Load();
}

void PendingRequests::Add(PurchaseRequest request) {
  // A purchase without its request would belong to the last one for the product.
  std::erase_if(_pending, [&](const Pending& one) {
    return one.Purchase.empty() && one.Request.ProductId == request.ProductId;
  });
  _pending.push_back({std::move(request), ""});
  Save();
}

void PendingRequests::Remove(const std::string& request_id) {
  const auto is_removed = [&](const Pending& one) { return one.Request.RequestId == request_id; };
  if (std::erase_if(_pending, is_removed) > 0) Save();
}

std::optional<PurchaseRequest> PendingRequests::FindFor(const StorePurchase& purchase) {
  Pending* found = nullptr;
  for (Pending& one : _pending) {
    if (one.Purchase == purchase.Id() || one.Purchase == purchase.TransactionId) return one.Request;
    if (!one.Purchase.empty() || one.Request.ProductId != purchase.ProductId) continue;
    if (!found || one.Request.StartTime > found->Request.StartTime) found = &one;
  }
  if (!found) return {};
  found->Purchase = purchase.Id();
  Save();
  return found->Request;
}

void PendingRequests::Load() {
  std::error_code error;
  const auto json = Json::Deserialize(Engine::ReadFile(_file, error));
  const auto* file = json.As<JsonObject>();
  if (error || !file) return;
  const JsonObject& purchases = file->GetDictionary(PurchasesKey);
  for (const auto& [id, written] : file->GetDictionary(RequestsKey)) {
    const auto* object = written.As<JsonObject>();
    if (!object) continue;
    auto request = FromObject<PurchaseRequest>(*object);
    if (request.RequestId.empty() || request.ProductId.empty()) continue;
    if (request.Item && !request.Item->IsValid()) request.Item.reset();
    _pending.push_back({std::move(request), purchases.GetString(id)});
  }
}

void PendingRequests::Save() {
  const auto oldest = Core::Util::TimeUtil::CurrentDateTime() - Lifetime;
  std::erase_if(_pending, [&](const Pending& one) { return one.Request.StartTime < oldest; });

  JsonObject requests;
  JsonObject purchases;
  for (const Pending& one : _pending) {
    requests[one.Request.RequestId] = Json::Deserialize(ToJson(one.Request));
    if (!one.Purchase.empty()) purchases[one.Request.RequestId] = one.Purchase;
  }
  std::filesystem::create_directories(_file.parent_path());
  static_cast<void>(Engine::ReplaceFile(
      _file, Json::Serialize(JsonObject{{RequestsKey, requests}, {PurchasesKey, purchases}})));
}

}  // namespace Qorvel::Payments
