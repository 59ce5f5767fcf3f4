#pragma once

#include <string>

#include "engine/runtime/clock.h"
#include "game/protocol/connection/game_transport_client.h"

/// A launch of the game outside its matches: login, connection, pauses, and the lobby.
namespace Glintara::Tracking {

namespace AppTrackingHelper {

void OnAppStarted();
/// From now on, load times are counted anew.
void SaveTimestampForTracking();
/// Reports the load time, once in a launch for each phase. `phase` is "login" once the player is
/// signed in, and "app_launch" in the lobby.
void TrackLoadTime(const std::string& phase);

/// The player has been signed in and the lobby comes next. From now on, the game also tells
/// regularly that it is running.
void OnAppOpen();

// The phone asks whether the player may be tracked.
void IdfaPopupSeen();
void IdfaPopupAction(bool accepted);

}  // namespace AppTrackingHelper

namespace AccountLoginTrackingHelper {

/// Where the next login is started: "app_open", "popup", "settings" or "friends".
void SetAuthenticateDomain(const std::string& domain);
/// Remembers the player's common genus, because the login may change it.
void SetOldGenus();
void AccountLogin();

}  // namespace AccountLoginTrackingHelper

namespace BoosterInventoryTrackingHelper {

/// All boosters that the player has, when the game or a match opens.
void SendBoosterEvents(bool is_game_opened);

}  // namespace BoosterInventoryTrackingHelper

namespace ConnectionTrackingHelper {

void Disconnect(Qtr::Network::DisconnectReason reason);
void Reconnect(Engine::Seconds duration);

}  // namespace ConnectionTrackingHelper

namespace InterruptionTrackingHelper {

// A pause is reported only once until the game is resumed, and the other way round.
void Pause();
void Resume(Engine::Seconds away);

}  // namespace InterruptionTrackingHelper

namespace ViewTrackingHelper {

void ViewLobby();

}  // namespace ViewTrackingHelper

/// The lobby that new players see first.
namespace TutorialLobbyTrackingHelper {

void Start();
void Play();
/// The scripted tutorial is over. Call this before the tutorial is marked as complete: the event
/// says whether the player has played it for the first time.
void End();

}  // namespace TutorialLobbyTrackingHelper

}  // namespace Glintara::Tracking
