#include "telemetry/track_package.h"

#include <utility>

namespace Qorvel::Qdk::Services::Track {

using Common::ServiceClient;
using Core::Qdk;
using Core::Net::NetStatus;
using Core::Platform::DeviceInfoBase;
using Core::Util::IHeartBeat;
using Core::Util::Preferences;
using Core::Util::ThreadDispatcherBase;

TrackPackage::TrackPackage(const Parts& parts, TrackSettings settings)
    : _services([&] {
        Qdk::Builder builder(
            {.AppId = parts.Client->Settings().QorvelAppId, .AppVersion = settings.AppVersion});
        builder.Set<ServiceClient>(parts.Client);
        builder.Set<DeviceInfoBase>(parts.DeviceInfo);
        builder.Set<Preferences>(parts.Preferences);
        builder.Set<NetStatus>(parts.NetStatus);
        builder.Set<ThreadDispatcherBase>(parts.MainThread);
        builder.Set<IHeartBeat>(parts.MainThread->GenerateHeartBeat());
        builder.Set<TrackSettings>(std::move(settings));
        Register(builder);
        return builder.Build();
      }()) {}

void TrackPackage::Register(Qdk::Builder& builder) {
  builder.Set<TrackHooks>(std::make_shared<TrackHooks>());
  builder.SetFactory<AppLoadIds>([](Qdk::Initializer& services) {
    return std::make_shared<AppLoadIds>(services.Get<Preferences>(), services.Get<ServiceClient>(),
                                        services.Get<DeviceInfoBase>(), services.Get<TrackHooks>(),
                                        *services.Get<TrackSettings>());
  });
  builder.SetFactory<StandardProps>([](Qdk::Initializer& services) {
    return std::make_shared<StandardProps>(
        services.Get<ServiceClient>(), services.Get<DeviceInfoBase>(), services.Get<AppLoadIds>(),
        services.Get<TrackSettings>()->Sender);
  });
  builder.SetFactory<TrackServiceJson>([](Qdk::Initializer& services) {
    return std::make_shared<TrackServiceJson>(
        services.Get<ServiceClient>(), *services.Get<StandardProps>(), services.Get<TrackHooks>());
  });
  builder.SetFactory<TrackRequests>([](Qdk::Initializer& services) {
    return std::make_shared<TrackRequests>(
        services.Get<ServiceClient>(), *services.Get<StandardProps>(), services.Get<TrackHooks>());
  });
  builder.SetFactory<BatchedTrackService>([](Qdk::Initializer& services) {
    return std::make_shared<BatchedTrackService>(
        BatchedTrackService::Parts{.Sender = services.Get<TrackServiceJson>(),
                                   .Client = services.Get<ServiceClient>(),
                                   .NetStatus = services.Get<NetStatus>(),
                                   .MainThread = services.Get<ThreadDispatcherBase>(),
                                   .HeartBeat = services.Get<IHeartBeat>(),
                                   .AppLoadIds = services.Get<AppLoadIds>(),
                                   .Hooks = services.Get<TrackHooks>(),
                                   .Preferences = services.Get<Preferences>()},
        *services.Get<TrackSettings>());
  });
  builder.SetFactory<TrackHeartbeat>([](Qdk::Initializer& services) {
    return std::make_shared<TrackHeartbeat>(
        services.Get<BatchedTrackService>(), services.Get<ServiceClient>(),
        services.Get<IHeartBeat>(), services.Get<TrackHooks>(), *services.Get<TrackSettings>());
  });
}

}  // namespace Qorvel::Qdk::Services::Track
