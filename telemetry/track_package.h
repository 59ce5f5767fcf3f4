#pragma once

#include <memory>
#include <optional>

#include "core/container/qdk_builder.h"
#include "core/files/preferences.h"
#include "telemetry/batched_track_service.h"
#include "telemetry/track_heartbeat.h"
#include "telemetry/track_requests.h"

namespace Qorvel::Qdk::Services::Track {

/// Telemetry for programs without a container of their own:
///
///     const TrackPackage telemetry(
///         {.Client = client, .DeviceInfo = device, .Preferences = preferences,
///          .NetStatus = net, .MainThread = dispatcher, .HeartBeat = beats},
///         {.AppVersion = "1.2", .StoragePath = device->PersistentDataPath()});
///     telemetry.Service().LogCount("ping", 1);
class TrackPackage {
 public:
  struct Parts {
    std::shared_ptr<Common::ServiceClient> Client;
    std::shared_ptr<Core::Platform::DeviceInfoBase> DeviceInfo;
    std::shared_ptr<Core::Util::Preferences> Preferences;
    std::shared_ptr<Core::Net::NetStatus> NetStatus;
    std::shared_ptr<Core::Util::ThreadDispatcherBase> MainThread;
    std::shared_ptr<Core::Util::IHeartBeat> HeartBeat;
  };

  TrackPackage(const Parts& parts, TrackSettings settings);

  BatchedTrackService& Service() const { return *_services.Get<BatchedTrackService>(); }
  /// Sends at once, and only once.
  TrackServiceJson& RawService() const { return *_services.Get<TrackServiceJson>(); }
  TrackRequests& Requests() const { return *_services.Get<TrackRequests>(); }
  TrackHooks& Hooks() const { return *_services.Get<TrackHooks>(); }

  /// How its services are made, from `Parts` and `TrackSettings`.
  static void Register(Core::Qdk::Builder& builder);

 private:
  const Core::Qdk _services;
};

}  // namespace Qorvel::Qdk::Services::Track
