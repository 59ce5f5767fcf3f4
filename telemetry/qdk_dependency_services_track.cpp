#include "telemetry/qdk_dependency_services_track.h"

#include "engine/storage/configuration.h"
#include "telemetry/q_track_package.h"
#include "telemetry/track_heartbeat.h"
#include "telemetry/track_requests.h"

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
  builder.Set<TrackHooks>(std::make_shared<TrackHooks>());
  builder.SetFactory<AppLoadIds>([](Qdk::Initializer& services) {
    return std::make_shared<AppLoadIds>(
        services.Get<Core::Util::Preferences>(), services.Get<Common::ServiceClient>(),
        services.Get<DeviceInfoBase>(), services.Get<TrackHooks>(), *services.Get<TrackSettings>());
  });
  builder.SetFactory<TrackServiceJson>([](Qdk::Initializer& services) {
    return std::make_shared<TrackServiceJson>(services.Get<Common::ServiceClient>(),
                                              services.Get<DeviceInfoBase>(),
                                              services.Get<AppLoadIds>());
  });
  builder.SetFactory<TrackRequests>([](Qdk::Initializer& services) {
    return std::make_shared<TrackRequests>(services.Get<Common::ServiceClient>(),
                                           services.Get<DeviceInfoBase>(),
                                           services.Get<AppLoadIds>());
  });
  builder.SetFactory<BatchedTrackService>([](Qdk::Initializer& services) {
    return std::make_shared<BatchedTrackService>(
        BatchedTrackService::Parts{.Sender = services.Get<TrackServiceJson>(),
                                   .Client = services.Get<Common::ServiceClient>(),
                                   .NetStatus = services.Get<Core::Net::NetStatus>(),
                                   .MainThread = services.Get<Core::Util::ThreadDispatcherBase>(),
                                   .HeartBeat = services.Get<Core::Util::IHeartBeat>(),
                                   .AppLoadIds = services.Get<AppLoadIds>(),
                                   .Hooks = services.Get<TrackHooks>()},
        *services.Get<TrackSettings>());
  });
  builder.SetFactory<TrackHeartbeat>([](Qdk::Initializer& services) {
    return std::make_shared<TrackHeartbeat>(
        services.Get<BatchedTrackService>(), services.Get<Common::ServiceClient>(),
        services.Get<Core::Util::IHeartBeat>(), services.Get<TrackHooks>(),
        *services.Get<TrackSettings>());
  });
  builder.SetFactory<Metrics::QTrack::QTrackPackage>([](Qdk::Initializer& services) {
    return std::make_shared<Metrics::QTrack::QTrackPackage>(
        services.Get<BatchedTrackService>(), services.Get<Common::ServiceClient>(),
        services.Get<DeviceInfoBase>(), services.Get<Core::Util::Preferences>(),
        *services.Get<Core::Util::ApplicationLifecycle>());
  });
  builder.SetFactory<LogCount>([](Qdk::Initializer& services) {
    return LogCount([service = services.Get<BatchedTrackService>()](
                        const std::string& counter, std::int64_t value, const Taxonomy& taxonomy) {
      service->LogCount(counter, value, taxonomy);
    });
  });
}

}  // namespace Qorvel::Qdk::Services::Track
