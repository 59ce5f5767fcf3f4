#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/results/result.h"
#include "services/service_client.h"
#include "telemetry/app_load_ids.h"

namespace Qorvel::Qdk::Services::Track {

/// Whether the same events may be accepted a little later.
enum class LogEventsError { Refused, Retryable };

/// What the service says of an event that it didn't like.
struct TrackEventError {
  int ErrorCode = 0;
  std::string ErrorMsg;
  /// It has taken it all the same.
  bool EventHasBeenLogged = false;
};

/// The errors of the events, in their order, or why all of them failed.
using LogEventsResult =
    Core::Util::Result<std::vector<std::optional<TrackEventError>>, LogEventsError>;

/// Sends telemetry at once, and only once. Everybody else calls the `BatchedTrackService`.
class TrackServiceJson {
 public:
  TrackServiceJson(std::shared_ptr<Common::ServiceClient> client,
                   std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                   std::shared_ptr<AppLoadIds> app_load_ids)
      : _client(std::move(client)),
        _device_info(std::move(device_info)),
        _app_load_ids(std::move(app_load_ids)) {}

  /// A player has to be signed in.
  Engine::Task<LogEventsResult> LogEvents(std::vector<TrackEvent> events);

 private:
  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<AppLoadIds> _app_load_ids;
};

}  // namespace Qorvel::Qdk::Services::Track
