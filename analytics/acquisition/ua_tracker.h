#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "analytics/acquisition/partner.h"
#include "core/files/preferences.h"
#include "engine/runtime/current.h"
#include "purchases/in_app_purchaser.h"
#include "services/experiments/kvq_service.h"

namespace Qorvel::Metrics::UserAcquisition {

/// Tells the attribution partner what players do, so that the makers learn which advertisements
/// bring players who stay.
///
/// The partner is started once: when the player is signed in to the services and to the game, and
/// unless an experiment has switched the partner off. What can fail says whether it has succeeded.
/// For the main thread.
class UATracker : public std::enable_shared_from_this<UATracker> {
 public:
  struct Parts {
    /// Without a partner, every report succeeds, and nobody hears of it.
    std::shared_ptr<UserAcquisition::Partner> Partner;
    /// Asked whether the partner is switched on. Without them, it is.
    std::shared_ptr<Qdk::Services::KVQ::KVQService> Experiments;
    /// Keep what the experiment has said last, and the version of the game.
    std::shared_ptr<Core::Util::Preferences> Preferences =
        std::make_shared<Core::Util::Preferences>();
  };
  using Values = Partner::Values;

  UATracker(Parts parts, UATrackerSettings settings);
  /// From now on, the partner is told nothing.
  void Dispose();

  // The partner is started when both of these have been called, in any order.

  /// The player is signed in to the services.
  bool StartTrackingSession();
  /// The same, for a game that doesn't sign in there.
  bool StartTrackingSession(const SessionStartSettings& session);
  /// The player is signed in to the game. Also switches the partner on again after `Disable`. Then
  /// it hears at once what players do, but not once more that the game was opened.
  bool Enable();
  /// Until `Enable` is called, the partner is told nothing. What it hasn't heard yet is dropped.
  bool Disable();

  // What the partner is told.

  /// The player has come back to the game. The partner hears the same when the game is opened.
  bool OnApplicationResumed();
  bool OnGameUpdated() { return Track({.Name = "GameUpdated"}); }
  bool OnRegistration(Core::Util::Snid network);
  bool OnFTUECompleted() { return Track({.Name = "FTUEComplete"}); }
  bool OnTutorialCompleted(const std::string& tutorial, Values more = {});
  bool OnLeveledUp(const std::string& level);
  bool TrackLogin() { return Track({.Name = "Login"}); }

  /// Refuses purchases without a price.
  bool TrackPurchase(const Payment& payment);
  /// For a purchase of which nothing else is known.
  bool TrackPurchase(const std::string& transaction_id);
  /// The purchaser tells of a purchase until it is finished, but it counts only once.
  bool TrackPurchase(const Payments::CompletedPurchase& purchase);

  /// An event of the game's own. The partner counts the money of a "Purchase" alone.
  bool TrackCustomEvent(std::string name, Values values = {}, Payment payment = {}) {
    return Track({std::move(name), std::move(values), std::move(payment)});
  }
  /// Whether the partner would take such an event.
  bool HasEventDefinition(const std::string& name) const;

  // See `Partner`. Nobody is called when there is none.
  using EventListener = std::function<void(const UATrackEventInfo&)>;
  Engine::Handle OnTrackEventStarted(EventListener listener) const {
    return _partner ? _partner->OnTrackEventStarted(std::move(listener)) : Engine::Handle();
  }
  Engine::Handle OnTrackEventEnded(EventListener listener) const {
    return _partner ? _partner->OnTrackEventEnded(std::move(listener)) : Engine::Handle();
  }

 private:
  enum class State { Waiting, Asking, Started };

  bool IsUsable() const;
  Engine::Task<> StartWhenReady();
  /// What the experiment says of partners now, or has said last.
  Engine::Task<Core::JsonUtil::JsonObject> Switches() const;
  void TellOfUpdate();
  bool Track(UAEvent event);

  std::shared_ptr<UserAcquisition::Partner> _partner;
  const std::shared_ptr<Qdk::Services::KVQ::KVQService> _experiments;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  UATrackerSettings _settings;

  State _state = State::Waiting;
  bool _has_session = false;
  bool _is_enabled = false;
  bool _is_disposed = false;
  /// The transactions that the partner has heard of.
  std::set<std::string> _purchases;

  /// Until it is disposed: it may live on for a while, as it waits for the experiment.
  std::optional<Engine::MakeCurrent<UATracker>> _current{std::in_place, *this};
};

}  // namespace Qorvel::Metrics::UserAcquisition
