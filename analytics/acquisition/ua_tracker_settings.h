#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

#include "core/results/preconditions.h"
#include "core/tasks/retry_helper.h"

namespace Qorvel::Metrics::UserAcquisition {

enum class TrackerEnvironment { Sandbox, Production };
constexpr auto EnumTexts(TrackerEnvironment) {
  return std::array{"sandbox", "production"};
}

/// How a game works with its attribution partner. The configuration names the values that aren't as
/// here, `attribution.IsDebug = True`. What only the program knows, it sets with a decorator.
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

  static void Members(auto& r, auto&& member) {
    member("AppId", r.AppId);
    member("Environment", r.Environment);
    member("MaxEventQueueSize", r.MaxEventQueueSize);
    member("IsDebug", r.IsDebug);
    member("MMPToggleConfigRetryInitialDelay", r.MMPToggleConfigRetry.InitialDelay);
    member("MMPToggleConfigRetryIntervalMultiplier",
           r.MMPToggleConfigRetry.RetryIntervalMultiplier);
    member("MMPToggleConfigMaxRetries", r.MMPToggleConfigRetry.MaxRetries);
    member("MMPToggleConfigMaxRetryDelay", r.MMPToggleConfigRetry.MaxRetryDelay);
  }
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
