/*
 * Wires the telemetry services together in a private container. The constructor stores the parts
 * and the settings and lets Register add the rest; the factories there ask the container for what
 * they need, so their Get calls spell out the dependencies. The batched service sends through
 * TrackServiceJson, and the heartbeat is built on the batched service. One hooks object goes to
 * whatever reports or listens.
 */
#include "telemetry/track_package.h"

#include <utility>

namespace Qorvel::Qdk::Services::Track {

using Core::Qdk;

TrackPackage::TrackPackage(const Parts& parts, TrackSettings settings)
    : _services([&] {
        // The app id is read from the client, so parts.Client must not be null even though the
        // services are made by factories.
        Qdk::Builder builder(
            {.AppId = parts.Client->Settings().QorvelAppId, .AppVersion = settings.AppVersion});
        builder.Set<Parts>(parts);
        // Moved only here, because the builder above still reads AppVersion from it.
        builder.Set<TrackSettings>(std::move(settings));
        // The factories look up Parts and TrackSettings, so whoever calls Register with another
        // builder has to set both there.
        Register(builder);
        return builder.Build();
      }()) {}

void TrackPackage::Register(Qdk::Builder& builder) {
  // Needs nothing else, so it is a ready object and not a factory. TrackServiceJson and
  // TrackRequests both report to it, so one listener hears the calls of both.
  builder.Set<TrackHooks>(std::make_shared<TrackHooks>());
  builder.SetFactory<AppLoadIds>([](Qdk::Initializer& services) {
    const auto parts = services.Get<Parts>();
    return std::make_shared<AppLoadIds>(parts->Preferences, parts->Client, parts->DeviceInfo,
                                        services.Get<TrackHooks>(), *services.Get<TrackSettings>());
  });
  builder.SetFactory<StandardProps>([](Qdk::Initializer& services) {
    const auto parts = services.Get<Parts>();
    return std::make_shared<StandardProps>(parts->Client, parts->DeviceInfo,
                                           services.Get<AppLoadIds>(),
                                           services.Get<TrackSettings>()->Sender);
  });
  builder.SetFactory<TrackServiceJson>([](Qdk::Initializer& services) {
    // The properties are passed by value: this service and TrackRequests each keep a copy of their
    // own.
    return std::make_shared<TrackServiceJson>(
        services.Get<Parts>()->Client, *services.Get<StandardProps>(), services.Get<TrackHooks>());
  });
  builder.SetFactory<TrackRequests>([](Qdk::Initializer& services) {
    return std::make_shared<TrackRequests>(
        services.Get<Parts>()->Client, *services.Get<StandardProps>(), services.Get<TrackHooks>());
  });
  builder.SetFactory<BatchedTrackService>([](Qdk::Initializer& services) {
    const auto parts = services.Get<Parts>();
    return std::make_shared<BatchedTrackService>(
        BatchedTrackService::Parts{.Sender = services.Get<TrackServiceJson>(),
                                   .Client = parts->Client,
                                   .NetStatus = parts->NetStatus,
                                   .MainThread = parts->MainThread,
                                   .HeartBeat = parts->HeartBeat,
                                   .AppLoadIds = services.Get<AppLoadIds>(),
                                   .Hooks = services.Get<TrackHooks>(),
                                   .Preferences = parts->Preferences},
        *services.Get<TrackSettings>());
  });
  builder.SetFactory<TrackHeartbeat>([](Qdk::Initializer& services) {
    const auto parts = services.Get<Parts>();
    return std::make_shared<TrackHeartbeat>(services.Get<BatchedTrackService>(), parts->Client,
                                            parts->HeartBeat, services.Get<TrackHooks>(),
                                            *services.Get<TrackSettings>());
  });
}

}  // namespace Qorvel::Qdk::Services::Track
