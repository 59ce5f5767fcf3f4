#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>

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
  /// Who is away for so long comes back to a new session.
  static constexpr Engine::Seconds LongBreak{15 * 60};

  /// `app_id` keeps several games apart.
  Sessions(std::shared_ptr<BatchedTrackService> telemetry,
           std::shared_ptr<Core::Util::Preferences> preferences, std::string app_id)
      : _telemetry(std::move(telemetry)),
        _preferences(std::move(preferences)),
        _app_id(std::move(app_id)) {}

  /// Of the session that is running; empty when none is.
  const std::string& Id() const { return _id; }
  /// How long it has lasted.
  Engine::Seconds Length() const;

  /// The game has started. Says whether this is a new session.
  bool Start();
  // It goes to the background, comes back, and ends.
  void Pause();
  void Resume();
  void Stop();

  /// Ends the session and begins another one.
  void Renew(bool is_offline);
  void SetOffline(bool is_offline) { _is_offline = is_offline; }
  /// Players wait no longer: from now on they play.
  void SetActive();
  /// Should the game be killed, the session has lasted until now.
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

  std::string Key(const char* name) const;
  /// None when the last launch has ended its session, or when somebody has changed the preferences.
  std::optional<Record> Stored() const;

  /// How long the game has been in the background.
  Engine::Seconds Away() const;
  /// The session, had it ended by now. After a long break it did when the break began.
  Record UntilNow() const;

  void Begin(bool is_cold);
  void TellOfEnd(const Record& session, bool is_normal) const;
  void Count(std::int64_t value, const char* kingdom, const char* phylum) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::string _app_id;

  std::string _id;
  bool _is_offline = false;
  Engine::Seconds _start{0};
  std::optional<Engine::Seconds> _active;  // after the start
  Engine::Seconds _stored{0};

  bool _is_in_background = false;
  /// When it went there, or came back.
  Engine::Moment _last_change;
};

}  // namespace Qorvel::Metrics::Analytics
