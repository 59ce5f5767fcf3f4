#pragma once

#include <cstdint>
#include <string>

#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Qdk::Services::Track {

/// What telemetry says about itself. For any thread.
struct TrackHooks {
  Engine::SharedListeners<std::int64_t> AppLoadIdInitialized;
  Engine::SharedListeners<std::int64_t> AppLoadIdRefreshed;
  /// Tells a type of calls, and how many of them have been made.
  Engine::SharedListeners<const std::string&, int> TrackCallsGenerated;
};

}  // namespace Qorvel::Qdk::Services::Track
