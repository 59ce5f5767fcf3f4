/*
 * Tells the builder how to make telemetry's settings, parts and packages. `Init` itself creates
 * none of them: each factory fetches what it needs through `services.Get` when it runs. The last
 * two factories both fetch the `BatchedTrackService`, so events and plain counts go to the same
 * kind of service.
 */
#include "telemetry/qdk_dependency_services_track.h"

#include "engine/storage/configuration.h"
#include "telemetry/q_track_package.h"
#include "telemetry/track_package.h"

namespace Qorvel::Qdk::Services::Track {

using Core::Qdk;
using Core::Platform::DeviceInfoBase;

void QdkDependencyServicesTrack::Init(Qdk::Builder& builder) {
  builder.SetFactory<TrackSettings>([](Qdk::Initializer& services) {
    return TrackSettings{
        .AppVersion = services.Get<Core::QdkSettings>()->AppVersion,
        .StoragePath = services.Get<DeviceInfoBase>()->PersistentDataPath(),
        .HeartbeatAppId = Engine::Configuration::Current().Get("services.heartbeat-app-id")};
  });
  builder.SetFactory<TrackPackage::Parts>([](Qdk::Initializer& services) {
    return TrackPackage::Parts{.Client = services.Get<Common::ServiceClient>(),
                               .DeviceInfo = services.Get<DeviceInfoBase>(),
                               .Preferences = services.Get<Core::Util::Preferences>(),
                               .NetStatus = services.Get<Core::Net::NetStatus>(),
                               .MainThread = services.Get<Core::Util::ThreadDispatcherBase>(),
                               .HeartBeat = services.Get<Core::Util::IHeartBeat>()};
  });
  TrackPackage::Register(builder);
  builder.SetFactory<Metrics::QTrack::QTrackPackage>([](Qdk::Initializer& services) {
    return std::make_shared<Metrics::QTrack::QTrackPackage>(
        services.Get<BatchedTrackService>(), services.Get<Common::ServiceClient>(),
        services.Get<DeviceInfoBase>(), services.Get<Core::Util::Preferences>(),
        *services.Get<Core::Util::ApplicationLifecycle>());
  });
  builder.SetFactory<LogCount>([](Qdk::Initializer& services) {
    // The lambda holds a share of the service, so the service lives at least as long as a copy of
    // this function. Callers can count without depending on the service's type.
    return LogCount([service = services.Get<BatchedTrackService>()](
                        const std::string& counter, std::int64_t value, const Taxonomy& taxonomy) {
      service->LogCount(counter, value, taxonomy);
    });
  });
}

}  // namespace Qorvel::Qdk::Services::Track
