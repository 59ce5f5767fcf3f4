#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "core/dispatchers/batcher_settings.h"

namespace Qorvel::Qdk::Services::Track {

/// How much telemetry may keep and send. It can change while the program runs: see
/// `BatchedTrackService::SetSettings`.
struct BatchedTrackSettings {
  static constexpr Core::Util::BatcherSettings Batches{.MaxQueuedJobs = 10000,
                                                       .MaxConcurrentBatches = 1,
                                                       .MaxBatchSize = 1000,
                                                       .IntervalTimeSpan = Engine::Seconds{5},
                                                       .MaxRetries = 5,
                                                       .ResetTimerOnNewBatch = true};

  Core::Util::BatcherSettings NormalPriority = Batches;
  Core::Util::BatcherSettings HighPriority = Batches;

  // How many may pass within `FloodTime`, 0 for any number. A time of 0 switches all three off.
  int MaxBatchesSentBeforeFlood = 100;
  int MaxCallsSentBeforeFlood = 50000;
  int MaxCallsQueuedBeforeFlood = 50000;
  Engine::Seconds FloodTime{60};

  bool operator==(const BatchedTrackSettings&) const = default;
  bool IsValid() const {
    return MaxBatchesSentBeforeFlood >= 0 && MaxCallsSentBeforeFlood >= 0 &&
           MaxCallsQueuedBeforeFlood >= 0 && FloodTime >= Engine::Seconds{0};
  }
};

/// Whom telemetry names as its sender.
enum class StandardPropsStrategy {
  Draft5,  // the player, in the maker's own network
  Qis,     // the player, in the network of accounts
  Draft4   // the account, in the network that it has signed in with
};

/// Where events wait until they have been sent.
enum class TrackStorage {
  Files,
  Preferences  // for a few events, on devices without files
};

/// How telemetry works. A game changes it with a decorator.
struct TrackSettings {
  std::string AppVersion;
  TrackStorage Storage = TrackStorage::Files;
  /// Without a folder for the files, events don't outlive the program.
  std::filesystem::path StoragePath;
  BatchedTrackSettings Batched{};
  StandardPropsStrategy Sender = StandardPropsStrategy::Draft5;

  /// How often telemetry counts itself, and under which app's id.
  Engine::Seconds HeartbeatInterval{60};
  std::optional<std::string> HeartbeatAppId;
  /// True for a server instead of a game. Its ids are even, and every server counts its telemetry.
  bool InitializeForServer = false;
};

}  // namespace Qorvel::Qdk::Services::Track
