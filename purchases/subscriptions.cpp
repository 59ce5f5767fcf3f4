/*
 * Asks the payments service about the player's subscriptions and introductory prices, and reclaims
 * subscriptions with receipts from a store. The two `Reclaim` overloads for receipts only prepare
 * them; the third, to which both lead, checks the sign-in and sends the request.
 */
#include "purchases/subscriptions.h"

#include <utility>

#include "core/json/record_json.h"
#include "core/text/text.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonArray;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;
using Core::Util::Fail;
using Core::Util::Result;

Subscriptions::Reply<Subscriptions::ByProduct> Subscriptions::Fetch(bool active) const {
  // A copy is taken before the wait, so nothing after it has to read a member of this object.
  const auto client = _client;
  const JsonObject reply = CO_TRY(co_await client->Send(
      client->Get(Format("subscriptions/getUserSubscriptions?active={0}", active))));
  const auto* written = reply.Find("subscriptions");
  // A reply without the key is fine and gives an empty map, but a key that holds something other
  // than an array, such as null, is an error.
  if (written && !written->As<JsonArray>()) {
    co_return Fail("Could not parse subscription array. Array is null.");
  }
  ByProduct subscriptions;
  for (const JsonObject& one : reply.GetList<JsonObject>("subscriptions")) {
    auto subscription = FromObject<SubscriptionInfo>(one);
    // The id is copied first, because moving the subscription takes its strings along.
    std::string product_id = subscription.ProductId;
    // If a product is listed twice, the later entry replaces the earlier one.
    subscriptions.insert_or_assign(std::move(product_id), std::move(subscription));
  }
  co_return subscriptions;
}

Subscriptions::Reply<JsonObject> Subscriptions::FetchIntroductoryPricing() const {
  return _client->Send(_client->Get("subscriptions/" + _client->Settings().GameSku() +
                                    "/getSubscriptionIntroPriceEligible"));
}

Engine::Task<Result<>> Subscriptions::Reclaim(const std::string& apple_receipt) const {
  // This fails at once, without a request and before the sign-in is checked.
  if (apple_receipt.empty()) return Engine::Task<Result<>>::Done(Fail("Receipt is invalid."));
  return Reclaim("ios", "receipt", apple_receipt);
}

Engine::Task<Result<>> Subscriptions::Reclaim(
    const std::vector<StorePurchase>& google_play_receipts) const {
  JsonArray receipts;
  // Each receipt becomes an object of its own, with its proof. An empty list is still sent, as an
  // empty array.
  for (const StorePurchase& receipt : google_play_receipts) receipts.push_back(receipt.ToPair());
  return Reclaim("google_play", "receipts", std::move(receipts));
}

Engine::Task<Result<>> Subscriptions::Reclaim(const char* store, const char* key,
                                              JsonValue receipts) const {
  // Without a signed-in player nothing is sent.
  if (!_client->HasUserAuth()) co_return Fail(PaymentsClient::NobodyIsSignedIn);
  const int status = co_await _client->AskForStatus(_client->Post(
      Format("subscriptions/{0}/reclaim", store), {{"gameSku", _client->Settings().GameSku()},
                                                   {key, std::move(receipts)},
                                                   {"device", _client->Device()},
                                                   {"clientId", _client->ClientId()}}));
  // Only 200 counts: another status, even 204, is reported as a failure with its number.
  if (status == 200) co_return Result<>::Success();
  co_return Fail(Format("The subscriptions can't be reclaimed. code={0}", status));
}

}  // namespace Qorvel::Payments
