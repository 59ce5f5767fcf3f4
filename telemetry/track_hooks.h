#pragma once

#include <cstdint>
#include <string>

#include "core/dispatchers/safe_event.h"

namespace Qorvel::Qdk::Services::Track {

/// What telemetry says about itself. For any thread.
struct TrackHooks {
  Core::Util::SafeEvent<std::int64_t> AppLoadIdInitialized;
  Core::Util::SafeEvent<std::int64_t> AppLoadIdRefreshed;
  /// Tells a type of calls, and how many of them have been made.
  Core::Util::SafeEvent<const std::string&, int> TrackCallsGenerated;
};

}  // namespace Qorvel::Qdk::Services::Track
