#pragma once

#include <string>

#include "engine/runtime/clock.h"

namespace Qorvel::Core::Net {

/// Time-outs and repetitions of the network services.
struct NetSettings {
  Engine::Seconds ActiveCheckTimeoutTimeSpan{5};
  /// The pause between two active tests of the network.
  Engine::Seconds PeriodicCheckDelayTimeSpan{10};
  /// The host that answers the active test.
  std::string ActiveCheckUrl;
  int ActiveCheckPort = 80;
  /// A request that has used up this part of its time-out means that the network is slow.
  float LagSignalThresholdFraction = 0.5f;

  Engine::Seconds DefaultTimeoutTimeSpan{15};
  /// Endless when 0.
  Engine::Seconds DefaultProgressTimeoutTimeSpan{0};
  /// How often a request is sent again after the connection was lost.
  int MaxInternalErrorRetries = 3;

  int MaxConcurrentRequests = 10;
  Engine::Seconds WebQueueWaitForInternetTimeoutTimeSpan{5};
};

}  // namespace Qorvel::Core::Net
