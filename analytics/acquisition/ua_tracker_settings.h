#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

#include "core/results/preconditions.h"
#include "core/tasks/retry_helper.h"

namespace Qorvel::Metrics::UserAcquisition {

enum class TrackerEnvironment { Sandbox, Production };

/// How a game works with its attribution partner. It changes these with a decorator.
struct UATrackerSettings {
  /// Tells the partner whose game this is. Without it, the partner never starts.
  std::string DevKey;
  /// The game's id in the phone's store.
  std::string AppId{};
  /// The game's id at the services.
  std::string GameID;
  std::string GameBundleVersion;
  TrackerEnvironment Environment = TrackerEnvironment::Sandbox;
  /// One event more than that waits for a partner that hasn't started yet.
  std::size_t MaxEventQueueSize = 500;
  /// Whether the log has everything that the partner hears.
  bool IsDebug = false;
  /// The player has followed a link into the game.
  std::function<void(const std::string& link)> DeeplinkEventHandler{};
  /// How the experiment is asked that can switch the partner off.
  Core::Tasks::RetrySettings MMPToggleConfigRetry{.MaxRetries = 3};
};

/// What a game says of itself when it begins a tracking session, in place of its settings.
struct SessionStartSettings {
  /// The player's account.
  std::string QID;
  std::string GameID;
  TrackerEnvironment Environment = TrackerEnvironment::Sandbox;
  std::string GameBundleVersion;

  /// Names every value that is missing or makes no sense.
  Core::ErrorHandling::PreconditionsResult Check() const;
};

/// Whether the partner knows accounts of this kind.
bool IsValidQID(std::string_view account);

}  // namespace Qorvel::Metrics::UserAcquisition
