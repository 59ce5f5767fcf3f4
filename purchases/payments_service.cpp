/*
 * Accompanies a purchase on the service's side: Screen announces it, Validate has the store's
 * receipt checked, and ReportFailure tells what went wrong. FetchHistory and Reclaim deal with
 * purchases of earlier days. Attributes packs the request's id and item into the metadata sent
 * along, and ReadValidated unpacks them from the answer, so a purchase can be recognized even when
 * the phone has forgotten it. Describe builds the body that Validate and ReportFailure share.
 */
#include "purchases/payments_service.h"

#include <utility>

#include "core/json/json.h"
#include "core/json/record_json.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;
using Core::Util::Fail;
using Core::Util::Result;
namespace Json = Core::JsonUtil::Json;

namespace {

// These two keys travel inside the game's own metadata. Attributes and ReadValidated must agree on
// them, or old purchases lose their id and item.
constexpr auto RequestIdKey = "iap_client_request_id";
constexpr auto ItemKey = "iap_client_purchasable_item";

JsonObject Attributes(const PurchaseRequest& request) {
  JsonObject attributes = request.Metadata;
  // Parsed again so that the item is nested as an object, not as a text. Both keys are set after
  // the metadata is copied, so they win over entries of the same name.
  if (request.Item) attributes[ItemKey] = Json::Deserialize(ToJson(*request.Item));
  attributes[RequestIdKey] = request.RequestId;
  return attributes;
}

ValidatedPurchase ReadValidated(const JsonObject& reply) {
  // The transaction is under "elsewhere" or under "transaction"; when the first is present, it is
  // the one that counts.
  const bool is_elsewhere = reply.Find<JsonObject>("elsewhere");
  const JsonObject& transaction = reply.GetDictionary(is_elsewhere ? "elsewhere" : "transaction");
  const JsonObject& product = reply.GetDictionary("product");
  ValidatedPurchase purchase{.TransactionId = transaction.GetString("transaction_identifier"),
                             .Type = product.GetString("type"),
                             .Payer = transaction.GetString("payer")};
  // The attributes are JSON written as a text within the JSON answer, hence the second parsing. If
  // they are no object, the purchase keeps just its transaction, type and payer, with an empty
  // request id and no item.
  const JsonValue attributes = Json::Deserialize(transaction.GetString("customAttributes"));
  const auto* object = attributes.As<JsonObject>();
  if (!object) return purchase;
  purchase.Metadata = *object;
  purchase.RequestId = object->GetString(RequestIdKey);
  purchase.Item = FromObject<PurchasableItem>(object->GetDictionary(ItemKey));
  // When the attributes hold no usable item, one is made from the service's description of the
  // product.
  if (!purchase.Item->IsValid()) {
    purchase.Item = PurchasableItem(FromObject<CatalogProduct>(product));
  }
  // Takes out what Attributes has added, so the game gets back only the metadata it gave.
  purchase.Metadata.Remove(RequestIdKey);
  purchase.Metadata.Remove(ItemKey);
  return purchase;
}

}  // namespace

PaymentsService::Reply<Screening> PaymentsService::Screen(const PurchaseRequest& request,
                                                          const WebPlace& web) const {
  JsonObject body{{"store", _client->Settings().Store},
                  {"product_id", request.ProductId},
                  {"request_id", request.RequestId},
                  {"request_date", AsIsoTime.Write(request.StartTime)},
                  {"custom_attributes", Attributes(request)},
                  {"client_id", _client->ClientId()},
                  {"vendors", nullptr},
                  {"language", nullptr},
                  {"token", nullptr}};
  if (!_client->Settings().IsStoreMobile()) {
    body["locale"] = web.Locale;
    body["localized_currency"] = web.Currency;
  }
  const JsonObject reply =
      CO_TRY(co_await _client->Send(_client->Post("transactions/initialize", body)));
  co_return FromObject<Screening>(reply);
}

Engine::Task<Result<ValidatedPurchase, ValidationError>> PaymentsService::Validate(
    const StorePurchase& purchase, const PurchaseRequest& request) const {
  if (!_client->HasUserAuth()) co_return Fail(ValidationError::NoUserAuth);
  // Taken before the wait, because somebody else may sign in before the answer comes.
  const std::string player = _client->UserHash();
  const bool is_theirs = request.Payer.empty() || request.Payer == player;
  // A receipt of another player goes to "transactions/for/" and their hash, so it is booked for
  // them and not for who is here. Without a request id the request is left out of the body
  // altogether.
  const auto reply = co_await _client->Ask(_client->Post(
      is_theirs ? "transactions" : "transactions/for/" + request.Payer,
      Describe(purchase.ProductId, &purchase, request.RequestId.empty() ? nullptr : &request)));
  const int status = reply.Response() ? reply.Response()->Status() : 0;
  if (status == 202) co_return Fail(ValidationError::Pending);
  if (status == 428) co_return Fail(ValidationError::InvalidTransaction);
  // Covers a missing answer, where the status is 0, as well as a 200 whose text can't be read.
  // Neither says anything against the receipt, unlike 428.
  if (status != 200 || !reply.IsSuccessful()) {
    co_return Fail(ValidationError::NetworkFailure, "Validation failed.");
  }
  auto validated = ReadValidated(reply.ResponseValue());
  if (validated.TransactionId.empty()) co_return Fail(ValidationError::InvalidTransaction);
  // When the answer names nobody, the player who was signed in as the request began counts as the
  // payer.
  if (validated.Payer.empty()) validated.Payer = player;
  co_return validated;
}

PaymentsService::Reply<JsonObject> PaymentsService::ReportFailure(
    const std::string& product_id, PurchaseError error, const std::string& message,
    const StorePurchase* purchase, const PurchaseRequest* request) const {
  JsonObject body = Describe(product_id, purchase, request);
  body["error_code"] = error;
  body["error_message"] = message;
  // The body is complete before the task is returned, so `purchase` and `request` needn't outlive
  // this call.
  return _client->Send(_client->Post("failed_transactions", body));
}

PaymentsService::Reply<std::vector<PastPurchase>> PaymentsService::FetchHistory(
    int page, int per_page) const {
  // Pages count from 1. A size outside 0 to 99 becomes 100: both -5 and 250 ask for 100, while 20
  // stays 20.
  const JsonObject reply = CO_TRY(co_await _client->Send(
      _client->Get(Format("transactions?page={0}&per_page={1}", std::max(page, 1),
                          per_page >= 0 && per_page < 100 ? per_page : 100))));
  const auto* list = reply.Find<JsonArray>("transaction_history");
  // A missing list is an error, whereas an empty one is a player without purchases.
  if (!list) co_return Fail("History list could not be found in response");
  std::vector<PastPurchase> history;
  for (const JsonValue& element : *list) {
    if (const auto* past = element.As<JsonObject>()) {
      history.push_back(FromObject<PastPurchase>(*past));
    }
  }
  // Sorts within the page that was asked for; the order between pages is up to the service.
  std::ranges::sort(history, std::greater(), &PastPurchase::Time);
  co_return history;
}

PaymentsService::Reply<std::vector<RestoredPurchase>> PaymentsService::Reclaim(
    const std::vector<StorePurchase>& receipts) const {
  JsonObject body{{"gameSku", _client->Settings().GameSku()},
                  {"device", _client->Device()},
                  {"clientId", _client->ClientId()},
                  {"store", _client->Settings().Store}};
  // Some stores have a single receipt for all purchases, which needs no further proof.
  if (receipts.size() == 1 && receipts[0].Proof.IsEmpty()) {
    // Only a single receipt without proof goes this way. No receipts at all make an empty list of
    // pairs below.
    body["receipts"] = receipts[0].Receipt;
  } else {
    JsonArray pairs;
    for (const StorePurchase& receipt : receipts) pairs.push_back(receipt.ToPair());
    body["receipt_pairs"] = std::move(pairs);
  }
  const JsonObject reply = CO_TRY(co_await _client->Send(_client->Post("reclaim", body)));
  std::vector<RestoredPurchase> restored;
  for (const JsonObject& product : reply.GetList<JsonObject>("products")) {
    auto purchase = FromObject<RestoredPurchase>(product);
    // An incomplete product is left out without failing the others.
    if (purchase.ProductId.empty() || purchase.Type.empty() || purchase.TransactionId.empty()) {
      continue;
    }
    restored.push_back(std::move(purchase));
  }
  co_return restored;
}

JsonObject PaymentsService::Describe(const std::string& product_id, const StorePurchase* purchase,
                                     const PurchaseRequest* request) const {
  JsonObject body{{"game_sku", _client->Settings().GameSku()},
                  {"product_id", product_id},
                  {"device", _client->Device()},
                  {"client_id", _client->ClientId()}};
  if (purchase) {
    body["transaction_identifier"] = purchase->TransactionId;
    body["receipt_data"] = purchase->Receipt;
    body["transaction_date"] = AsIsoTime.Write(purchase->Time);
  }
  if (request) {
    body["request_id"] = request->RequestId;
    // For such stores the metadata goes out with Screen alone, which sends it in any case.
    if (!_client->Settings().SendsMetadataOnlyAtFirst()) body["metadata"] = Attributes(*request);
    if (request->Item) {
      body["game_sku_id"] = request->Item->GameSkuId;
      body["localized_amount"] = request->Item->PriceAmount;
      body["localized_currency"] = request->Item->Currency;
    }
  }
  if (purchase) {
    // Written last, so a proof replaces a field of the same name set above.
    for (const auto& [key, proof] : purchase->Proof) body[key] = proof;
  }
  return body;
}

}  // namespace Qorvel::Payments
