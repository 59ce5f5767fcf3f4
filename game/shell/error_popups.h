#pragma once

#include <string>

#include "engine/runtime/task.h"
#include "framework/screens/popup_system.h"

/// Message boxes that say why something can't be done now. Their tasks end when the player has
/// closed them.
namespace Glintara {

/// `reason` is the key of a text: "Boosters/not_bought".
Engine::Task<> ShowSorry(const char* reason,
                         Qtr::Popups::StackingOptions stacking = Qtr::Popups::Above);
/// The same, for a text that players can read as it is.
Engine::Task<> ShowNotice(std::string text,
                          Qtr::Popups::StackingOptions stacking = Qtr::Popups::Above);

namespace FriendsPopupHelper {

// With the code that the game server has given, and the friend's name.

/// The player has challenged a friend in vain.
Engine::Task<> ShowFriendsTaskFailPopup(int error_code, const std::string& name);
/// The player has accepted a challenge in vain.
Engine::Task<> ShowChallengeOverPopup(int error_code, const std::string& name);

/// One of the two has left before the match, or hasn't chosen boosters in time.
Engine::Task<> ShowNoDuel(const std::string& name);

}  // namespace FriendsPopupHelper

namespace LeaguePopupHelper {

/// With the code that the game's web API has given, or the HTTP status.
Engine::Task<> ShowLeagueTaskFailPopup(int error_code);

}  // namespace LeaguePopupHelper

}  // namespace Glintara
