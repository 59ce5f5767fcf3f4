/*
 * Turns error codes and text keys into message boxes. The helpers for friends choose a key by the
 * code and put the name into its text, the one for leagues goes through ShowSorry, and all of them
 * end in ShowNotice, which opens the box and waits until it is closed.
 */
#include "game/shell/error_popups.h"

#include <utility>

#include "core/text/text.h"
#include "engine/storage/texts.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/web/league_errors.h"
#include "game/shell/info_popup.h"

namespace Glintara {

using namespace Views::Popup;
using Network::Rest::LeagueErrors;
using Network::Socket::Response::ChallengeErrors;

namespace {

/// The description may name the friend.
Engine::Task<> ShowAboutFriend(const char* description, const std::string& name) {
  // Not a coroutine: the text is complete before this returns, so `name` needn't outlive the call.
  return ShowNotice(Qorvel::Core::Format(Engine::Texts::Current().Get(description), name));
}

// UserNotFound is the one code whose text depends on the caller: the challenger reads
// "Friends/friend_left", the one who accepted reads "Friends/challenge_withdrawn". The other codes
// mean the same to both.
Engine::Task<> ShowFriendsError(int error_code, const std::string& name,
                                const char* when_nobody_is_there) {
  const auto description = [&] {
    switch (error_code) {
      case Network::Socket::ErrorCodes::UserNotFound:
        return when_nobody_is_there;
      case ChallengeErrors::VersionsDiffer:
        return "Friends/version_error";
      case ChallengeErrors::FriendRefuses:
        return "Friends/challenge_refused";
      case ChallengeErrors::FriendIsBusy:
        return "Friends/friend_game_error";
      default:
        return "Friends/unexpected_error";
    }
  };
  return ShowAboutFriend(description(), name);
}

}  // namespace

Engine::Task<> FriendsPopupHelper::ShowFriendsTaskFailPopup(int error_code,
                                                            const std::string& name) {
  return ShowFriendsError(error_code, name, "Friends/friend_left");
}

Engine::Task<> FriendsPopupHelper::ShowChallengeOverPopup(int error_code, const std::string& name) {
  return ShowFriendsError(error_code, name, "Friends/challenge_withdrawn");
}

Engine::Task<> FriendsPopupHelper::ShowNoDuel(const std::string& name) {
  return ShowAboutFriend("Friends/no_duel", name);
}

// HTTP statuses and the API's own codes share one switch, so their numbers must differ, or it
// won't compile. 404 and UserNotFound lead to the same text on purpose of the grouping; an
// unlisted code gets the general one.
Engine::Task<> LeaguePopupHelper::ShowLeagueTaskFailPopup(int error_code) {
  const auto description = [error_code] {
    switch (error_code) {
      case 404:
      case LeagueErrors::UserNotFound:
        return "League/user_not_found";
      case 500:
        return "League/server_error";
      case LeagueErrors::NotInLeague:
        return "League/complete_episodes";
      case LeagueErrors::NoRankings:
        return "League/cache_error";
      case LeagueErrors::NoReward:
        return "League/reward_error";
      default:
        return "League/unexpected_error";
    }
  };
  // Empty options replace the default, Above, which the messages about friends use.
  return ShowSorry(description(), {});
}

Engine::Task<> ShowSorry(const char* reason, Qtr::Popups::StackingOptions stacking) {
  return ShowNotice(Engine::Texts::Current().Get(reason), stacking);
}

Engine::Task<> ShowNotice(std::string text, Qtr::Popups::StackingOptions stacking) {
  // Without a text for the action button, the box shows only its close button, which is on by
  // default.
  const auto popup = co_await ShowInfo(
      {.Title = Engine::Texts::Current().Get("Lobby/sorry"), .Description = std::move(text)},
      stacking);
  // There may be no popup to wait for; then the task ends at once.
  if (popup) co_await popup->Closed();
}

}  // namespace Glintara
