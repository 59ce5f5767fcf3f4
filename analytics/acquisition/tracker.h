#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "analytics/acquisition/ua_tracker.h"
#include "core/text/text.h"

namespace Qorvel::Metrics::UserAcquisition {

/// The program's `UATracker`, for games without a container, and for code that doesn't know whether
/// there is one. Without a tracker, everything returns false and has no effect.
class Tracker {
 public:
  /// Makes a tracker and begins its session; `Enable` starts it. False when there is one already,
  /// such as the container's: then all of this works with that one.
  static bool Initialize(const SessionStartSettings& session, UATracker::Parts parts = {});
  /// Ends the tracker that `Initialize` has made. The container ends its own.
  static bool TearDown();
  static bool IsInitialized() { return Engine::current<UATracker> != nullptr; }

  // See `UATracker`.

  static bool Enable() { return Ask(&UATracker::Enable); }
  static bool Disable() { return Ask(&UATracker::Disable); }
  static bool OnApplicationResumed() { return Ask(&UATracker::OnApplicationResumed); }
  static bool OnGameUpdated() { return Ask(&UATracker::OnGameUpdated); }
  static bool OnFTUECompleted() { return Ask(&UATracker::OnFTUECompleted); }
  static bool OnTutorialCompleted(const std::string& tutorial) {
    return Ask(&UATracker::OnTutorialCompleted, tutorial, UATracker::Values());
  }
  static bool OnLeveledUp(const std::string& level) { return Ask(&UATracker::OnLeveledUp, level); }
  static bool OnLeveledUp(int level) { return OnLeveledUp(Core::ToText(level)); }
  static bool TrackPurchase(const Payment& payment) {
    return Ask<const Payment&>(&UATracker::TrackPurchase, payment);
  }
  static bool TrackPurchase(const std::string& transaction_id) {
    return Ask<const std::string&>(&UATracker::TrackPurchase, transaction_id);
  }
  static bool TrackCustomEvent(std::string name, UATracker::Values values = {},
                               Payment payment = {}) {
    return Ask(&UATracker::TrackCustomEvent, std::move(name), std::move(values),
               std::move(payment));
  }
  static bool HasEventDefinition(const std::string& name) {
    const UATracker* tracker = Engine::current<UATracker>;
    return tracker && tracker->HasEventDefinition(name);
  }
  static bool OnRegistration(Core::Util::Snid network) {
    return Ask(&UATracker::OnRegistration, network);
  }
  /// For the name of a network, or one that older games have for it. Others are refused.
  static bool OnRegistration(const std::string& network);

 private:
  template <class... Parameters>
  static bool Ask(bool (UATracker::*operation)(Parameters...),
                  std::type_identity_t<Parameters>... arguments) {
    UATracker* tracker = Engine::current<UATracker>;
    return tracker && (tracker->*operation)(std::forward<Parameters>(arguments)...);
  }
};

}  // namespace Qorvel::Metrics::UserAcquisition
