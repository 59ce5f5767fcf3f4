#pragma once

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "analytics/activities.h"
#include "analytics/analytics_hooks.h"
#include "analytics/frame_time_reports.h"
#include "analytics/load_time.h"
#include "analytics/metrics_log.h"
#include "analytics/player_profile.h"
#include "analytics/sessions.h"
#include "core/container/qdk.h"
#include "core/dispatchers/application_lifecycle.h"
#include "core/dispatchers/heart_beat.h"

namespace Qorvel::Metrics::Analytics {

template <class Event>
concept GameEvent =
    requires(const Event& event, const Telemetry& telemetry) { event.Tell(telemetry); };

/// Knows the player's sessions and visits, how smoothly the game runs, and what players do in it.
/// All of that is told to telemetry. It works from `OnAppStarted` on, until the application stops,
/// and follows its pauses by itself. For the main thread.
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

  AnalyticsService(const Parts& parts, const Core::QdkSettings& app);

  AnalyticsHooks& Hooks() { return _hooks; }
  Activities& GetActivities() { return _activities; }
  /// Empty while the application doesn't run.
  const std::string& SessionId() const { return _sessions.Id(); }

  void OnAppStarted();
  /// The player begins another session, without having left.
  void OnRenewSession(bool is_offline);
  void SetOfflineStatus(bool is_offline) { _sessions.SetOffline(is_offline); }
  /// Also works before the application starts, and after it has stopped.
  void OnCrash(const std::string& info);

  // Players can play, or have to wait for something.
  void OnStartInteractive(const std::string& user_data = {});
  void OnStopInteractive();

  /// All that is measured from now on belongs to this place.
  void SetPlace(GamePlace place) { _place = std::move(place); }
  void TrackFrameTime(double milliseconds);

  /// False when the event isn't complete, or when the application doesn't run.
  template <GameEvent Event>
  bool Log(const Event& event) {
    if (!HasStarted()) return false;
    if constexpr (requires { event.IsComplete(); }) {
      if (!event.IsComplete()) return false;
    }
    if (std::derived_from<Event, AlwaysTold> || _hooks.IsTold(event)) event.Tell(NowTelling());
    _hooks.Raise(event);
    return true;
  }

 private:
  bool HasStarted() const { return !_sessions.Id().empty(); }
  void OnPaused(bool is_paused);
  void OnStopped();
  void OnSignedIn();

  Telemetry NowTelling() const;
  void Tell(const LoadTime::Load& load) const;
  void TellOfVersions();
  void TellOfVisit();

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::shared_ptr<Qdk::Services::Common::ServiceClient> _client;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::shared_ptr<MetricsLog> _log;
  const Core::QdkSettings _app;

  AnalyticsHooks _hooks;
  Sessions _sessions;
  PlayerProfile _profile;
  GamePlace _place;
  FrameTimeReports _frames;
  Activities _activities;
  LoadTime _load;

  bool _is_interactive = false;
  bool _has_been_interactive = false;
  std::optional<Core::Util::Snid> _network;
  std::optional<Engine::UtcTime> _last_visit;

  Engine::Handle _on_ready;  // of the first sign-in
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Metrics::Analytics
