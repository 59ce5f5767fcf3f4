/*
 * Keeps requests in a list in memory and writes the whole list as one JSON text after a change. At
 * the start the saved text is loaded, an older list is merged into it, and outdated requests are
 * dropped. FindFor then ties a purchase from the store to a request, first by a remembered id,
 * else by product and time, and the other lookups rely on that tie. A request with a purchase no
 * longer ages and stays until Remove is called for it.
 */
#include "purchases/pending_requests.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Payments {

using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;
namespace Json = Core::JsonUtil::Json;
namespace TimeUtil = Core::Util::TimeUtil;

namespace {

constexpr std::chrono::days Lifetime{30};

// These names are part of the saved text, so changing one loses what players have stored. Both
// dictionaries use the request's id as key:
// {"passthroughData":{"r1":{...}},"associated":{"r1":"GPA.1"}}.
constexpr auto RequestsKey = "passthroughData";
constexpr auto PurchasesKey = "associated";
constexpr auto FinishedKey = "finished";

}  // namespace

PendingRequests::PendingRequests(std::shared_ptr<KeptText> text, std::shared_ptr<KeptText> older,
                                 std::string store)
    : _text(std::move(text)), _store(std::move(store)) {
  // Loading comes first: the older list is compared with what is already known, and taking it over
  // saves the list, which would otherwise overwrite the text before it was read.
  Load();
  TakeOverOlderList(*older);
  DropOld();
}

// Overwrites whatever store the caller has set. Ids have to differ, since requests are saved by id
// and the later of two equal ones would replace the other in the text.
void PendingRequests::Add(PurchaseRequest request) {
  request.Store = _store;
  _pending.push_back({std::move(request), ""});
  Save();
}

void PendingRequests::Remove(const std::string& request_id) {
  const auto is_removed = [&](const Pending& one) { return one.Request.RequestId == request_id; };
  if (std::erase_if(_pending, is_removed) > 0) Save();
}

std::vector<PurchaseRequest> PendingRequests::RemoveWithout(const std::set<std::string>& products) {
  std::vector<PurchaseRequest> removed;
  std::erase_if(_pending, [&](const Pending& one) {
    // Requests made in another store are kept, because the products of this store say nothing
    // about them.
    const bool is_lost = one.Purchase.empty() && one.Request.Store == _store &&
                         !products.contains(one.Request.ProductId);
    if (is_lost) removed.push_back(one.Request);
    return is_lost;
  });
  if (!removed.empty()) Save();
  return removed;
}

void PendingRequests::SetShown(const std::string& request_id) {
  for (Pending& one : _pending) {
    // The id is compared first, so other requests aren't marked. The exchange returns the old
    // value, so a request that was shown already causes no second save.
    if (one.Request.RequestId == request_id && !std::exchange(one.Request.IsShown, true)) Save();
  }
}

void PendingRequests::GiveTo(const std::string& account) {
  bool has_given = false;
  for (Pending& one : _pending) {
    if (!one.Request.Payer.empty()) continue;
    one.Request.Payer = account;
    has_given = true;
  }
  if (has_given) Save();
}

// A request already tied to the purchase is returned at once, even if an earlier one in the list
// would fit.
std::optional<PurchaseRequest> PendingRequests::FindFor(const StorePurchase& purchase) {
  Pending* found = nullptr;
  for (Pending& one : _pending) {
    if (one.Request.Store != _store) continue;
    if (one.Has(purchase)) return one.Request;
    const bool is_other =
        !purchase.ProductId.empty() && one.Request.ProductId != purchase.ProductId;
    if (!one.Purchase.empty() || is_other) continue;
    // Stores tell the time in whole seconds at worst. If no request is old enough, a clock is
    // wrong.
    const auto begin = std::chrono::floor<std::chrono::seconds>(one.Request.StartTime);
    // The first candidate is taken in any case; later ones replace it only if they began in time.
    // With requests at 10:00, 10:05 and 10:20, a purchase at 10:07 gets the second, and one at
    // 9:00 falls back to the first.
    if (!found || begin <= purchase.Time) found = &one;
  }
  if (!found) return {};
  // Copied before SetPurchase, which saves; saving may erase old requests and so move the one that
  // `found` points to.
  PurchaseRequest request = found->Request;
  SetPurchase(request.RequestId, purchase);
  return request;
}

void PendingRequests::SetPurchase(const std::string& request_id, const StorePurchase& purchase) {
  const auto has = [&](const Pending& one) { return one.Has(purchase); };
  const auto found = std::ranges::find(_pending, request_id,
                                       [](const Pending& one) { return one.Request.RequestId; });
  // A purchase that already belongs to a request is not given to another one. An unknown id
  // changes nothing either.
  if (found == _pending.end() || std::ranges::any_of(_pending, has)) return;
  found->Purchase = purchase.Id();
  Save();
}

std::string PendingRequests::FindId(const std::string& product_id) const {
  const auto found = std::ranges::find_if(_pending, [&](const Pending& one) {
    return !one.Purchase.empty() && one.Request.ProductId == product_id &&
           one.Request.Store == _store;
  });
  return found == _pending.end() ? "" : found->Request.RequestId;
}

std::string PendingRequests::PayerOf(const StorePurchase& purchase) const {
  const auto found =
      std::ranges::find_if(_pending, [&](const Pending& one) { return one.Has(purchase); });
  return found == _pending.end() ? "" : found->Request.Payer;
}

void PendingRequests::SetFinished(const StorePurchase& purchase) {
  if (_finished.insert(purchase.TransactionId).second) Save();
}

// A missing or unreadable text leaves the list empty. A single unreadable request is skipped and
// the others are still loaded.
void PendingRequests::Load() {
  const auto json = Json::Deserialize(_text->Read().value_or(""));
  const auto* file = json.As<JsonObject>();
  if (!file) return;
  const JsonObject& purchases = file->GetDictionary(PurchasesKey);
  for (const auto& [id, written] : file->GetDictionary(RequestsKey)) {
    if (auto one = Read(written, purchases.GetString(id))) _pending.push_back(*std::move(one));
  }
  for (std::string& id : file->GetList<std::string>(FinishedKey)) _finished.insert(std::move(id));
}

void PendingRequests::TakeOverOlderList(KeptText& older) {
  const auto json = Json::Deserialize(older.Read().value_or(""));
  const auto* list = json.As<JsonArray>();
  if (!list) return;
  for (const JsonValue& written : *list) {
    const auto* object = written.As<JsonObject>();
    auto one = Read(written, object ? object->GetString("transaction_id") : "");
    if (!one) continue;
    // A known request is replaced only if it lacks the item that the older list has.
    const auto known =
        std::ranges::find(_pending, one->Request.RequestId,
                          [](const Pending& other) { return other.Request.RequestId; });
    if (known == _pending.end()) {
      _pending.push_back(*std::move(one));
    } else if (one->Request.Item && !known->Request.Item) {
      *known = *std::move(one);
    }
  }
  // The older list is removed only after the new text is written. Otherwise it is read again at
  // the next start, where known ids keep requests from being doubled.
  if (Save()) older.Remove();
}

std::optional<PendingRequests::Pending> PendingRequests::Read(const JsonValue& written,
                                                              std::string purchase) {
  const auto* object = written.As<JsonObject>();
  if (!object) return {};
  auto request = FromObject<PurchaseRequest>(*object);
  if (request.RequestId.empty() || request.ProductId.empty()) return {};
  // Without a start time the request would look older than the lifetime and be dropped at once, so
  // it counts as begun now.
  if (request.StartTime == Engine::UtcTime()) request.StartTime = TimeUtil::CurrentDateTime();
  // A broken item costs only the item; the request can still be matched by its product id.
  if (request.Item && !request.Item->IsValid()) request.Item.reset();
  return Pending{std::move(request), std::move(purchase)};
}

void PendingRequests::DropOld() {
  const auto oldest = TimeUtil::CurrentDateTime() - Lifetime;
  std::erase_if(_pending, [&](const Pending& one) {
    return one.Purchase.empty() && one.Request.StartTime < oldest;
  });
}

bool PendingRequests::Save() {
  // Done first, so that the text and the list in memory agree.
  DropOld();
  JsonObject requests;
  JsonObject purchases;
  for (const Pending& one : _pending) {
    // Parsed again so that the request is nested as an object and not as a quoted string.
    requests[one.Request.RequestId] = Json::Deserialize(ToJson(one.Request));
    if (!one.Purchase.empty()) purchases[one.Request.RequestId] = one.Purchase;
  }
  JsonObject file{{RequestsKey, std::move(requests)}, {PurchasesKey, std::move(purchases)}};
  if (!_finished.empty()) file[FinishedKey] = JsonArray(_finished.begin(), _finished.end());
  return _text->Write(Json::Serialize(file)).IsSuccessful();
}

}  // namespace Qorvel::Payments
