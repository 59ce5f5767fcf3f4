/*
 * Follows each purchase from the wish to buy to the finished sale, in entries that the book shares
 * with its callers. Want creates an entry, FindSold ties a sale of the store to one, and Reach
 * moves it to its next stage and saves. The text holds open requests, numbers of finished
 * transactions and goods kept for later; Load turns these back into entries. Because entries are
 * shared, a change made through one is seen by its other holders, but reaches the text only with
 * the next save.
 */
#include "purchases/purchase_book.h"

#include <algorithm>
#include <chrono>
#include <ranges>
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

/// How long a request without a purchase is kept.
constexpr std::chrono::days Lifetime{30};

/// How long players take to pay, if they do at all.
constexpr std::chrono::minutes PaymentTime{10};

// The first three have the same names and layout as in PendingRequests, so a text that was written
// there can be loaded here.
constexpr auto RequestsKey = "passthroughData";
constexpr auto PurchasesKey = "associated";
constexpr auto FinishedKey = "finished";
constexpr auto KeptKey = "unseen";

}  // namespace

PurchaseBook::PurchaseBook(std::shared_ptr<KeptText> text, std::shared_ptr<KeptText> older,
                           std::string store)
    : _text(std::move(text)), _store(std::move(store)) {
  Load();
  // Needs the loaded entries, to tell known requests from new ones. The dropping of old entries
  // comes last, so that it covers both sources.
  TakeOverOlderList(*older);
  DropOld();
}

// Nothing is saved yet, since Save leaves out entries at this stage. The returned entry is the one
// in the book, so the caller can pass it on as the stage changes.
PurchaseBook::Entry PurchaseBook::Want(PurchaseRequest request) {
  request.Store = _store;
  return _entries.emplace_back(std::make_shared<Purchase>(
      Purchase{.Request = std::move(request), .Stage = Stage::Wanted, .End = {}}));
}

void PurchaseBook::Reach(Purchase& purchase, Stage stage) {
  purchase.Stage = stage;
  if (stage == Stage::Shown) purchase.Request.IsShown = true;
  if (stage == Stage::Finished && purchase.Type == "subscription") {
    // Its next payment is for the same player.
    PurchaseRequest next = purchase.Request;
    // The copy took over IsShown from the payment just finished, but the next one has yet to be
    // shown.
    next.IsShown = false;
    // It keeps the id, by which FindSold recognises the renewal although its transaction number is
    // new. Growing the list doesn't invalidate `purchase`, because the list holds only pointers.
    _entries.push_back(
        std::make_shared<Purchase>(Purchase{.Request = std::move(next), .Id = purchase.Id}));
  }
  Save();
}

void PurchaseBook::Forget(const Entry& purchase) {
  // Works on a copy of the pointer: the argument may refer to an element of the list itself, which
  // would change while the elements are moved.
  std::erase(_entries, Entry(purchase));
  Save();
}

void PurchaseBook::GiveTo(const std::string& account) {
  bool has_changed = false;
  for (const Entry& one : _entries) {
    if (!one->Request.Payer.empty()) continue;
    one->Request.Payer = account;
    has_changed = true;
  }
  if (has_changed) Save();
}

void PurchaseBook::KeepGoods(Purchase& purchase) {
  // Added before Reach, whose save then writes the goods and the new stage together.
  _kept.push_back(purchase.Goods);
  Reach(purchase, Stage::Shown);
}

bool PurchaseBook::DropGoods(const std::string& transaction_id) {
  const bool were_kept = std::erase_if(
      _kept, [&](const CompletedPurchase& goods) { return goods.TransactionId == transaction_id; });
  if (were_kept) Save();
  return were_kept;
}

// Never returns null: a sale that fits no request gets an empty entry of its own. For example,
// after GPA.1 of a subscription is finished, GPA.1 finds that finished entry again, while a
// renewal as GPA.2 passes it by and finds the entry for the next payment by its id.
PurchaseBook::Entry PurchaseBook::FindSold(const StorePurchase& sold, const Entry& asked) {
  const std::string id = sold.Id();
  const auto known = Find([&](const Purchase& one) {
    // The store's number of a subscription changes whenever it is paid again.
    if (one.Stage == Stage::Finished) return one.Sold.TransactionId == sold.TransactionId;
    return !one.Id.empty() && (one.Id == id || one.Id == sold.TransactionId);
  });
  if (known) return known;
  // The request that the caller names is used only if it has no purchase yet; otherwise the sale
  // belongs to another one, which has to be guessed.
  Entry owner = asked && asked->Id.empty() ? asked : GuessRequest(sold);
  if (!owner) owner = std::make_shared<Purchase>();
  // When the store takes long, the request may be forgotten meanwhile.
  if (std::ranges::find(_entries, owner) == _entries.end()) _entries.push_back(owner);
  owner->Id = id;
  Save();
  return owner;
}

// Goes from the newest entry back and takes the first that began at most ten minutes before the
// sale. With requests at 12:00 and 12:20, a sale at 12:08 gets the one at 12:00. At 13:00 neither
// is close enough, so the newest, 12:20, is returned. Null means that no unanswered request fits
// the product and store.
PurchaseBook::Entry PurchaseBook::GuessRequest(const StorePurchase& sold) const {
  Entry last;
  for (const Entry& one : _entries | std::views::reverse) {
    const PurchaseRequest& request = one->Request;
    const bool is_other = !sold.ProductId.empty() && request.ProductId != sold.ProductId;
    if (!one->IsUnanswered() || request.Store != _store || is_other) continue;
    // Stores tell the time in whole seconds at worst.
    const auto passed = sold.Time - std::chrono::floor<std::chrono::seconds>(request.StartTime);
    if (passed >= passed.zero() && passed <= PaymentTime) return one;
    if (!last) last = one;
  }
  return last;
}

void PurchaseBook::Load() {
  const auto json = Json::Deserialize(_text->Read().value_or(""));
  const auto* file = json.As<JsonObject>();
  if (!file) return;
  // Before the requests: a paid subscription must not be taken for its next payment, which has the
  // same id.
  for (const std::string& number : file->GetList<std::string>(FinishedKey)) {
    // The text keeps no type for these numbers. Calling them durable makes Save write them again,
    // as it omits only consumables.
    _entries.push_back(std::make_shared<Purchase>(
        Purchase{.Stage = Stage::Finished, .Sold = {.TransactionId = number}, .Type = "durable"}));
  }
  for (const JsonObject& goods : file->GetList<JsonObject>(KeptKey)) {
    _kept.push_back(FromObject<CompletedPurchase>(goods));
  }
  const JsonObject& ids = file->GetDictionary(PurchasesKey);
  for (const auto& [key, written] : file->GetDictionary(RequestsKey)) {
    if (auto one = Read(written, ids.GetString(key))) _entries.push_back(std::move(one));
  }
}

void PurchaseBook::TakeOverOlderList(KeptText& older) {
  const auto json = Json::Deserialize(older.Read().value_or(""));
  const auto* list = json.As<JsonArray>();
  if (!list) return;
  for (const JsonValue& written : *list) {
    const auto* object = written.As<JsonObject>();
    auto one = Read(written, object ? object->GetString("transaction_id") : "");
    if (!one) continue;
    // A known request is replaced only if it lacks the item that the older list has.
    const auto known = Find(
        [&](const Purchase& other) { return other.Request.RequestId == one->Request.RequestId; });
    if (!known) {
      _entries.push_back(std::move(one));
    } else if (one->Request.Item && !known->Request.Item) {
      *known = *one;
    }
  }
  if (Save()) older.Remove();
}

PurchaseBook::Entry PurchaseBook::Read(const JsonValue& written, std::string id) {
  const auto* object = written.As<JsonObject>();
  if (!object) return {};
  auto request = FromObject<PurchaseRequest>(*object);
  // Without a request id, an entry needs the id of a purchase; with one, it needs a product. A
  // bare purchase "GPA.1" is therefore kept, and a request "r1" for no product is not.
  if (request.RequestId.empty() ? id.empty() : request.ProductId.empty()) return {};
  if (request.StartTime == Engine::UtcTime()) request.StartTime = TimeUtil::CurrentDateTime();
  if (request.Item && !request.Item->IsValid()) request.Item.reset();
  return std::make_shared<Purchase>(Purchase{.Request = std::move(request), .Id = std::move(id)});
}

// Takes entries only out of the list. A caller that still holds one keeps it alive, and FindSold
// can put it back when its sale arrives.
void PurchaseBook::DropOld() {
  const auto oldest = TimeUtil::CurrentDateTime() - Lifetime;
  std::erase_if(_entries, [&](const Entry& one) {
    return one->IsUnanswered() && one->Request.StartTime < oldest;
  });
}

// Unlike the constructor, this drops nothing for its age. The result tells whether the text was
// written, which decides if an older list may be removed.
bool PurchaseBook::Save() {
  std::vector<JsonObject::Member> requests;
  std::vector<JsonObject::Member> ids;
  JsonArray finished;
  for (const Entry& one : _entries) {
    const std::string& request_id = one->Request.RequestId;
    if (one->Stage == Stage::Finished) {
      // Only the number is kept of a finished purchase. Consumables are left out, so they are not
      // known as finished after a restart.
      if (one->Type != "consumable") finished.push_back(one->Sold.TransactionId);
    } else if (one->Stage != Stage::Wanted && (!request_id.empty() || one->Request.IsShown)) {
      // A purchase without a request is saved under its own id, so "GPA.1" is then the key in both
      // dictionaries, and Load can pair them in the same way.
      const std::string& key = request_id.empty() ? one->Id : request_id;
      requests.emplace_back(key, Json::Deserialize(ToJson(one->Request)));
      if (!one->Id.empty()) ids.emplace_back(key, one->Id);
    }
  }
  JsonObject file{{RequestsKey, JsonObject(std::move(requests))},
                  {PurchasesKey, JsonObject(std::move(ids))}};
  if (!finished.empty()) file[FinishedKey] = std::move(finished);
  JsonArray kept;
  for (const CompletedPurchase& goods : _kept) kept.push_back(Json::Deserialize(ToJson(goods)));
  if (!kept.empty()) file[KeptKey] = std::move(kept);
  return _text->Write(Json::Serialize(file)).IsSuccessful();
}

}  // namespace Qorvel::Payments
