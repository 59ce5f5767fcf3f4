#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "analytics/acquisition/ua_tracker_settings.h"
#include "core/json/json_value.h"
#include "engine/device/attribution.h"
#include "engine/runtime/shared_listeners.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::UserAcquisition {

/// The version of this package, which the partner is told.
inline constexpr auto CurrentVersion = "7.0.1";

/// What is known of a purchase.
struct Payment {
  std::optional<std::string> Currency;
  double Revenue = 0;
  std::optional<std::string> TransactionId;
};

/// Something that a player has done, in the tracker's words.
struct UAEvent {
  std::string Name;
  Engine::Attribution::Values Parameters{};
  /// Only told with a "Purchase".
  UserAcquisition::Payment Payment{};
};

/// An event on its way to the partner.
struct UATrackEventInfo {
  /// In the partner's words.
  std::string EventName;
  /// The player's account. None when it is of a kind that the partner doesn't know.
  std::optional<std::string> UserData;
  std::string Guid;
  /// Whether the partner has it.
  bool Success = false;
};

/// The attribution partner, as the tracker sees it. Events are translated into its own words. Until
/// it has started, they are held back; while it is switched off, they are refused. For the main
/// thread.
class Partner {
 public:
  struct Parts {
    std::shared_ptr<Engine::Attribution> Library;
    std::shared_ptr<Qdk::Services::Track::BatchedTrackService> Telemetry;
    std::shared_ptr<Qdk::Services::Common::ServiceClient> Client;
    std::shared_ptr<Core::Platform::DeviceInfoBase> Device;
  };
  using Values = Engine::Attribution::Values;

  Partner(Parts parts, UATrackerSettings settings)
      : _parts(std::move(parts)), _settings(std::move(settings)) {}

  /// Reads this partner's switch among those of all partners. Without one, it is on.
  static bool IsSwitchedOn(const Core::JsonUtil::JsonObject& switches);

  /// From now on, these settings go with every event.
  void SetSession(const SessionStartSettings& session);

  /// The first time, the partner hears of all that was held back, and of the device. Does nothing
  /// while it is switched off, or without a key.
  void Start();
  /// After `Disable`, the partner starts at once if the player's account is known.
  void Enable();
  /// What is held back is dropped.
  void Disable();
  bool IsEnabled() const { return _is_enabled; }

  /// False when the event isn't taken.
  bool TrackEvent(UAEvent event);

  /// Called before and after the partner is told of an event.
  Engine::Handle OnTrackEventStarted(std::function<void(const UATrackEventInfo&)> listener) {
    return _event_started.Add(std::move(listener));
  }
  Engine::Handle OnTrackEventEnded(std::function<void(const UATrackEventInfo&)> listener) {
    return _event_ended.Add(std::move(listener));
  }

 private:
  void Report(const UAEvent& event);
  void TellOfDevice();
  /// The values that go with every event.
  Values Details() const;
  std::optional<std::string> Account() const;

  const Parts _parts;
  UATrackerSettings _settings;

  bool _is_enabled = true;
  bool _has_started = false;
  std::deque<UAEvent> _held;
  Engine::SharedListeners<const UATrackEventInfo&> _event_started;
  Engine::SharedListeners<const UATrackEventInfo&> _event_ended;
};

}  // namespace Qorvel::Metrics::UserAcquisition
