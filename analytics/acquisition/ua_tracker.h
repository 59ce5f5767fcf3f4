#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/container/qdk.h"
#include "core/files/preferences.h"
#include "engine/device/attribution.h"
#include "engine/runtime/current.h"
#include "purchases/in_app_purchaser.h"
#include "services/experiments/kvq_service.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::UserAcquisition {

/// Tells the attribution partner what players do, so that the makers learn which advertisements
/// bring players who stay.
///
/// The partner is started once: when the player is signed in to the services and to the game, and
/// unless an experiment has switched the partner off. Until then, events are held back. For the
/// main thread.
class UATracker : public std::enable_shared_from_this<UATracker> {
 public:
  struct Parts {
    std::shared_ptr<Engine::Attribution> Partner;
    std::shared_ptr<Qdk::Services::Track::BatchedTrackService> Telemetry;
    std::shared_ptr<Qdk::Services::Common::ServiceClient> Client;
    std::shared_ptr<Qdk::Services::KVQ::KVQService> Experiments;
    std::shared_ptr<Core::Platform::DeviceInfoBase> Device;
    std::shared_ptr<Core::Util::Preferences> Preferences;
  };
  using Values = Engine::Attribution::Values;

  UATracker(Parts parts, Core::QdkSettings app, std::string partner_key);
  /// From now on, the partner is told nothing.
  void Dispose();

  // The partner is started when both of these have been called, in any order.

  /// The player is signed in to the services.
  void StartTrackingSession();
  /// The player is signed in to the game.
  void Enable();

  // What the partner is told. A custom event has a name and values of its own.

  /// The player has opened the game, or come back to it.
  void TrackAppOpen();
  void OnRegistration(Core::Util::Snid network);
  void OnFTUECompleted() { Tell("af_ftue_complete"); }
  void OnTutorialCompleted(const std::string& tutorial);
  void OnLeveledUp(const std::string& level);
  void TrackLogin() { Tell("af_login"); }
  /// Leaves out purchases without a price, and those of an unknown item.
  void TrackPurchase(const Payments::CompletedPurchase& purchase);
  void TrackCustomEvent(std::string name, Values values) {
    Tell(std::move(name), std::move(values));
  }

 private:
  enum class State { Waiting, Asking, Started, Off };
  struct Event {
    std::string Name;
    Values Data;
    std::optional<std::string> Transaction;
  };

  /// Which partners are on, by the names that the experiment has for them.
  using Switches = std::map<std::string, std::string>;

  Engine::Task<> StartWhenReady();
  /// None when the experiment can't be asked.
  Engine::Task<Switches> AskForSwitches() const;
  /// Without news, the last known answer of the experiment counts.
  bool IsSwitchedOn(const Switches& news);
  void StartPartner();
  void TellOfDevice();
  void TellOfUpdate();

  void Tell(std::string name, Values values = {}, std::optional<std::string> transaction = {});
  void Report(Event event);
  /// The values that are sent with every event.
  Values Details() const;
  /// The player's account. None when it is of a kind that the partner doesn't know.
  std::optional<std::string> Account() const;

  const Parts _parts;
  const Core::QdkSettings _app;
  const std::string _partner_key;

  State _state = State::Waiting;
  bool _has_session = false;
  bool _is_enabled = false;
  std::deque<Event> _held;

  Engine::MakeCurrent<UATracker> _current{*this};
};

}  // namespace Qorvel::Metrics::UserAcquisition
