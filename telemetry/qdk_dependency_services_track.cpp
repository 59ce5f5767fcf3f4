#include "telemetry/qdk_dependency_services_track.h"

#include "telemetry/batched_track_service.h"

namespace Qorvel::Qdk::Services::Track {

void QdkDependencyServicesTrack::Init(Core::Qdk::Builder& builder) {
  builder.SetFactory<TrackServiceJson>([](Core::Qdk::Initializer& services) {
    return std::make_shared<TrackServiceJson>(services.Get<Common::ServiceClient>(),
                                              services.Get<Core::Platform::DeviceInfoBase>());
  });
  builder.SetFactory<BatchedTrackService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<BatchedTrackService>(
        services.Get<TrackServiceJson>(), services.Get<Common::ServiceClient>(),
        services.Get<Core::Net::NetStatus>(), services.Get<Core::Util::IHeartBeat>());
  });
  builder.SetFactory<LogCount>([](Core::Qdk::Initializer& services) {
    return LogCount([service = services.Get<BatchedTrackService>()](
                        const std::string& counter, std::int64_t value, const Taxonomy& taxonomy) {
      service->LogCount(counter, value, taxonomy);
    });
  });
}

}  // namespace Qorvel::Qdk::Services::Track
