#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "analytics/activities.h"
#include "analytics/analytics_hooks.h"
#include "analytics/analytics_settings.h"
#include "analytics/frame_time_reports.h"
#include "analytics/load_time.h"
#include "analytics/metrics_log.h"
#include "analytics/player_profile.h"
#include "analytics/sessions.h"
#include "core/dispatchers/application_lifecycle.h"
#include "core/dispatchers/heart_beat.h"

namespace Qorvel::Metrics::Analytics {

template <class Event>
concept GameEvent =
    requires(const Event& event, const Telemetry& telemetry) { event.Tell(telemetry); };

/// Knows the player's sessions and visits, how smoothly the game runs, and what players do in it.
/// All of that is told to telemetry. It works from `OnAppStarted` on, until the application stops,
/// and follows the `ApplicationLifecycle` by itself. For the main thread.
///
/// An operation returns false when it couldn't be carried out. `Preconditions` say why.
class AnalyticsService {
 public:
  struct Parts {
    std::shared_ptr<BatchedTrackService> Telemetry;
    std::shared_ptr<Qdk::Services::Common::ServiceClient> Client;
    std::shared_ptr<Core::Util::Preferences> Preferences;
    std::shared_ptr<Core::Platform::DeviceInfoBase> Device;
    std::shared_ptr<Core::Util::ApplicationLifecycle> Lifecycle;
    std::shared_ptr<Core::Util::IHeartBeat> HeartBeat;
    /// Optional.
    std::shared_ptr<MetricsLog> Log{};
  };

  /// Throws an `std::invalid_argument` when a setting makes no sense.
  AnalyticsService(const Parts& parts, AnalyticsSettings settings);
  /// Refuses everything from now on, and leaves the session as it is.
  void Dispose();

  AnalyticsHooks& Hooks() { return _hooks; }
  Activities& GetActivities() { return *_activities; }
  /// Empty while the application doesn't run.
  std::string SessionId() const;

  // The application does these.

  bool OnAppStarted();
  bool OnAppPaused();
  bool OnAppResumed();
  bool OnAppShutdown();
  bool OnHeartBeat();

  /// The player has signed in with this network. Once.
  bool OnUserAuthenticated(Core::Util::Snid network);
  /// The player begins another session, without having left.
  bool OnRenewSession(bool is_offline);
  bool SetOfflineStatus(bool is_offline);
  /// Also works before the application starts, and after it has stopped. `version` is that of the
  /// application that has crashed, if it isn't this one.
  bool OnCrash(const std::string& info, std::string version = {});

  // Players can play, or have to wait for something.
  bool OnStartInteractive(const std::string& user_data = {});
  bool OnStopInteractive();

  /// All that is measured from now on belongs to this place.
  void SetPlace(GamePlace place) { _place = std::move(place); }
  bool TrackFrameTime(double milliseconds);

  /// Tells of what players do.
  template <GameEvent Event>
  bool Log(const Event& event) {
    MultiPreconditions checks;
    if constexpr (requires { event.Check(checks); }) event.Check(checks);
    if (!CanRun(event.Operation()) || !checks.IsSuccessful()) return false;
    if (std::derived_from<Event, AlwaysTold> || _hooks.IsTold(event)) event.Tell(NowTelling());
    _hooks.Raise(event);
    return true;
  }
  /// Tells of anything else that telemetry knows: `LogEvent(ToTrackEvent(QTrackTimeZone{...}))`.
  Qdk::Services::Track::LogResult LogEvent(Qdk::Services::Track::TrackEvent event);

 private:
  bool HasStarted() const { return !_sessions.Id().empty(); }
  /// Whether an operation of this name can be carried out now.
  bool CanRun(const char* operation) const { return IsUsable(operation) && HasStarted(); }
  /// Not after `Dispose`.
  bool IsUsable(const char* operation) const;
  void Follow(const Parts& parts);

  Telemetry NowTelling() const;
  void Tell(const LoadTime::Load& load) const;
  void TellOfVersions();
  void TellOfVisit();

  const AnalyticsSettings _settings;
  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::shared_ptr<Qdk::Services::Common::ServiceClient> _client;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::shared_ptr<MetricsLog> _log;

  AnalyticsHooks _hooks;
  Sessions _sessions;
  PlayerProfile _profile;
  GamePlace _place;
  FrameTimeReports _frames;
  const std::shared_ptr<Activities> _activities;
  LoadTime _load;

  bool _is_disposed = false;
  bool _is_interactive = false;
  bool _has_been_interactive = false;
  std::optional<Core::Util::Snid> _network;
  std::optional<Engine::UtcTime> _last_visit;

  Engine::Handle _on_ready;  // of the first sign-in
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Metrics::Analytics
