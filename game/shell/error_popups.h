#pragma once

#include <string>

#include "engine/runtime/task.h"

/// Message boxes that say why something can't be done now. Their tasks end when the player has
/// closed them.
namespace Glintara {

// The messages about friends, boosters, feedback and settings open above the current popup, which
// stays open.

namespace FriendsPopupHelper {

// With the code that the game server has given, and the friend's name.

/// The player has challenged a friend in vain.
Engine::Task<> ShowFriendsTaskFailPopup(int error_code, const std::string& name);
/// The player has accepted a challenge in vain.
Engine::Task<> ShowChallengeOverPopup(int error_code, const std::string& name);

/// The friend has gone before the match.
Engine::Task<> ShowFriendLeftTable(const std::string& name);
Engine::Task<> ShowUnknownError();

}  // namespace FriendsPopupHelper

namespace LeaguePopupHelper {

/// With the code that the game's web API has given, or the HTTP status.
Engine::Task<> ShowLeagueTaskFailPopup(int error_code);
Engine::Task<> ShowHaveNoTrophyError();
Engine::Task<> ShowLeagueClosedError();
/// The server has refused to sell the multiplier back.
Engine::Task<> ShowMultiplierNotKept();

}  // namespace LeaguePopupHelper

namespace LobbyPopupHelper {

Engine::Task<> ShowUnexpectedError();
/// No answer has come.
Engine::Task<> ShowUnreachableError();
// Why the player's account can't be opened.
Engine::Task<> ShowAccountRefused();
Engine::Task<> ShowCodeNeeded();

/// The servers that came with the game can't start.
Engine::Task<> ShowServersError(const std::string& reason);
/// The servers' store was damaged, and the progress of all players is lost.
Engine::Task<> ShowLostProgress();
/// What the people behind the servers have to say.
Engine::Task<> ShowNotice(const std::string& text);

}  // namespace LobbyPopupHelper

namespace BoostersPopupHelper {

Engine::Task<> ShowNotBought();

}  // namespace BoostersPopupHelper

namespace FeedbackPopupHelper {

Engine::Task<> ShowNotSent();

}  // namespace FeedbackPopupHelper

namespace SettingsPopupHelper {

Engine::Task<> ShowNotConnected();
Engine::Task<> ShowNoPage();

}  // namespace SettingsPopupHelper

}  // namespace Glintara
