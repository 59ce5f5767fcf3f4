#pragma once

#include <functional>
#include <string>
#include <tuple>
#include <utility>

#include "analytics/activity.h"
#include "analytics/game_events.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Metrics::Analytics {

// What happens to the game as a whole.
struct AppStarted {};
struct AppPaused {};
struct AppResumed {};
struct AppShutdown {};
struct HeartBeat {};
struct UserAuthenticated {
  Core::Util::Snid Snid;
};
struct SessionRenewed {
  bool IsOffline = false;
};
struct Crash {
  std::string Info;
};

/// The player can play from now on.
struct InteractiveStarted {
  std::string UserData;
};
struct InteractiveStopped {};

struct FrameTime {
  const GamePlace& Place;
  double Milliseconds = 0;
};

/// Tells others what analytics hears of, and asks them whether telemetry should:
///
///     _listening += hooks.On<LevelUp>([](const LevelUp& up) { Celebrate(up.Level); });
///     _listening += hooks.OnAsked<LevelUp>(
///         [](const LevelUp& up, bool& is_told) { is_told = up.Level != "1"; });
///
/// Listeners may come and go on any thread.
class AnalyticsHooks {
 public:
  explicit AnalyticsHooks(bool default_track_non_critical)
      : _default_track_non_critical(default_track_non_critical) {}

  /// What counts for events that no listener is asked about.
  bool DefaultTrackNonCritical() const { return _default_track_non_critical; }
  void SetDefaultTrackNonCritical(bool is_told) { _default_track_non_critical = is_told; }

  template <class Event>
  Engine::Handle On(std::function<void(const Event&)> listener) {
    return std::get<Hook<Event>>(_hooks).Happened.Add(std::move(listener));
  }
  /// When several listeners are asked, the last one decides.
  template <class Event>
  Engine::Handle OnAsked(std::function<void(const Event&, bool& is_told)> listener) {
    return std::get<Hook<Event>>(_hooks).Asked.Add(std::move(listener));
  }

  template <class Event>
  void Raise(const Event& event) const {
    std::get<Hook<Event>>(_hooks).Happened.Call(event);
  }
  template <class Event>
  bool IsTold(const Event& event) const {
    bool is_told = _default_track_non_critical;
    std::get<Hook<Event>>(_hooks).Asked.Call(event, is_told);
    return is_told;
  }

 private:
  template <class Event>
  struct Hook {
    Engine::SharedListeners<const Event&> Happened;
    Engine::SharedListeners<const Event&, bool&> Asked;
  };

  bool _default_track_non_critical;
  std::tuple<Hook<AppStarted>, Hook<AppPaused>, Hook<AppResumed>, Hook<AppShutdown>,
             Hook<HeartBeat>, Hook<UserAuthenticated>, Hook<SessionRenewed>, Hook<Crash>,
             Hook<InteractiveStarted>, Hook<InteractiveStopped>, Hook<FrameTime>,
             Hook<RecordedEvent>, Hook<CodeFlow>, Hook<SuccessfulPurchase>, Hook<GameEconomyAction>,
             Hook<LevelUp>, Hook<FtueCompleted>, Hook<TutorialCompleted>, Hook<UserRegistered>,
             Hook<Count>, Hook<GameAction>, Hook<LocalNotification>, Hook<PushNotificationClicked>,
             Hook<GameLanguage>>
      _hooks;
};

}  // namespace Qorvel::Metrics::Analytics
