#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "core/dispatchers/batcher_settings.h"

namespace Qorvel::Qdk::Services::Track {

/// How telemetry works. A game changes it with a decorator.
struct TrackSettings {
  static constexpr Core::Util::BatcherSettings Batches{.MaxQueuedJobs = 10000,
                                                       .MaxConcurrentBatches = 1,
                                                       .MaxBatchSize = 1000,
                                                       .IntervalTimeSpan = Engine::Seconds{5},
                                                       .MaxRetries = 5,
                                                       .ResetTimerOnNewBatch = true};

  std::string AppVersion;
  /// Where events wait until they have been sent. Without a folder they don't outlive the program.
  std::filesystem::path StoragePath;
  Core::Util::BatcherSettings NormalPriority = Batches;
  Core::Util::BatcherSettings HighPriority = Batches;

  // How many may pass within `FloodTime`, 0 for any number. A time of 0 switches all three off.
  int MaxBatchesSentBeforeFlood = 100;
  int MaxCallsSentBeforeFlood = 50000;
  int MaxCallsQueuedBeforeFlood = 50000;
  Engine::Seconds FloodTime{60};

  /// How often telemetry counts itself, and under which app's id.
  Engine::Seconds HeartbeatInterval{60};
  std::optional<std::string> HeartbeatAppId;
  /// The program is no game but a server. Its ids are even, and each of them counts its telemetry.
  bool InitializeForServer = false;
};

}  // namespace Qorvel::Qdk::Services::Track
