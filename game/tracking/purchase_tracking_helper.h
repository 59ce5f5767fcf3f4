#pragma once

#include "purchases/in_app_purchaser.h"

namespace Glintara::Tracking::PurchaseTrackingHelper {

/// From where players have come to the shop.
enum class PurchaseCallDomain { Store, BoostersLobby, Boosters, CoinWidget };

void SetCallDomain(PurchaseCallDomain domain);
/// `is_popup` is true in the shop that opens when the player lacks coins.
void Purchase(bool is_popup, const Qorvel::Payments::CompletedPurchase& purchase);

}  // namespace Glintara::Tracking::PurchaseTrackingHelper
