#pragma once

#include "purchases/in_app_purchaser.h"

/// What players pay for.
namespace Glintara::Tracking::PurchaseTrackingHelper {

/// From where players have come to the shop.
enum class PurchaseCallDomain { Store, BoostersLobby, Boosters, CoinWidget };

void SetCallDomain(PurchaseCallDomain domain);
/// The popup is for players who lack coins.
void Purchase(bool is_popup, const Qorvel::Payments::CompletedPurchase& purchase);

}  // namespace Glintara::Tracking::PurchaseTrackingHelper
