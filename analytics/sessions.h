#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "analytics/analytics_settings.h"
#include "core/files/preferences.h"
#include "engine/runtime/moment.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::Analytics {

using Qdk::Services::Track::BatchedTrackService;

/// The stretches of time in which somebody plays. A session goes on over short breaks, even when
/// the game was killed in them. Telemetry is told when one begins, pauses, goes on and ends.
///
/// Players may set their clocks, so a running game measures its sessions in real time. For the main
/// thread.
class Sessions {
 public:
  Sessions(std::shared_ptr<BatchedTrackService> telemetry,
           std::shared_ptr<Core::Util::Preferences> preferences, const AnalyticsSettings& settings)
      : _telemetry(std::move(telemetry)),
        _preferences(std::move(preferences)),
        _settings(settings) {}

  /// The id of the running session; empty when there is none.
  const std::string& Id() const { return _id; }
  /// How long ago it has begun, even when it has ended since. 0 before the first one.
  Engine::Seconds Length() const;

  /// The game has started. Says whether this is a new session.
  bool Start();
  // The game goes to the background, comes back, and ends.
  void Pause();
  void Resume();
  void Stop();

  /// Ends the session and begins another one.
  void Renew(bool is_offline);
  bool IsInBackground() const { return _is_in_background; }
  void SetOffline(bool is_offline) { _is_offline = is_offline; }
  /// The player no longer waits, but plays from now on.
  void SetActive();
  /// Stores the session as if it ended now, in case the game is killed.
  void Store();
  /// Call this often: it stores the session now and then.
  void Beat();

 private:
  /// A session as it is told and stored.
  struct Record {
    std::string Id;
    std::chrono::sys_seconds Start;
    std::optional<std::chrono::sys_seconds> Active;
    std::chrono::sys_seconds End;
  };

  bool IsLongBreak(Engine::Seconds time) const {
    return time >= _settings.NewSessionAfterInactivityTimeSpan;
  }
  /// None when the last launch has ended its session, or when the stored values contradict each
  /// other.
  std::optional<Record> Stored() const;

  /// How long the game has been in the background.
  Engine::Seconds Away() const;
  /// The session as if it ended now; after a long break, as if it ended when the break began.
  Record UntilNow() const;

  void Begin(bool is_cold);
  void TellOfEnd(const Record& session, bool is_normal) const;
  void Count(std::int64_t value, const char* kingdom, const char* phylum) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const AnalyticsSettings& _settings;

  std::string _id;
  bool _is_offline = false;
  // In real time; `_active` counts from the start.
  std::optional<Engine::Seconds> _start;
  std::optional<Engine::Seconds> _active;
  Engine::Seconds _last_stored{0};

  bool _is_in_background = false;
  /// When the game went to the background, or came back.
  Engine::Moment _last_change;
};

}  // namespace Qorvel::Metrics::Analytics
