/*
 * Tells a completed purchase together with the place from which the player came to the shop.
 * `SetCallDomain` keeps that place in memory until it is set again, so it must be called before
 * the purchase is told.
 */
#include "game/tracking/purchase_tracking_helper.h"

#include <array>
#include <string>
#include <string_view>

#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking::PurchaseTrackingHelper {

namespace {

PurchaseCallDomain call_domain = PurchaseCallDomain::Store;

std::string_view CallDomainText() {
  // In the order of `PurchaseCallDomain`. A new value there needs a text here, because `at` throws
  // beyond the last one.
  constexpr std::array<std::string_view, 4> Texts{"store", "boosters_lobby", "boosters",
                                                  "coin_widget"};
  return Texts.at(static_cast<std::size_t>(call_domain));
}

}  // namespace

void SetCallDomain(PurchaseCallDomain domain) {
  call_domain = domain;
}

void Purchase(bool is_popup, const Qorvel::Payments::CompletedPurchase& purchase) {
  // A purchase without an item is still told, with its transaction id and the fields of a default
  // item.
  const auto item = purchase.Item.value_or(Qorvel::Payments::PurchasableItem());
  const auto coins = item.Adjustments.find("Coins");
  const bool has_coins = coins != item.Adjustments.end();
  Tell({.Counter = "purchase",
        .Value = has_coins ? coins->second : 0,
        .Attribute = JoinFields(purchase.TransactionId, item.Currency,
                                Qorvel::Payments::PriceText(item.PriceAmount)),
        .Kingdom = "Shop",
        .Phylum = std::string(CallDomainText()),
        .Class = is_popup ? "not_enough_popup" : "store",
        .Family = has_coins ? JoinFields("coins", item.Name) : item.Name});
}

}  // namespace Glintara::Tracking::PurchaseTrackingHelper
