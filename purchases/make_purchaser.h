#pragma once

#include <memory>

#include "purchases/in_app_purchaser.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Payments {

/// What a purchaser needs of the game around it.
struct PurchaserServices {
  std::shared_ptr<Payments::Store> Store;
  std::shared_ptr<PaymentsService> Payments;
  std::shared_ptr<Core::Net::WebClientBase> Web;
  std::shared_ptr<Core::Platform::DeviceInfoBase> Device;
  std::shared_ptr<Qdk::Services::Track::BatchedTrackService> Telemetry;
};

/// For games without a container, too. It begins at once if its settings say so.
std::shared_ptr<InAppPurchaser> MakePurchaser(const PurchaserServices& services);

}  // namespace Qorvel::Payments
