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
using Qtr::Popups::Above;

namespace {

Engine::Task<> Show(InfoPopupData data, Qtr::Popups::StackingOptions stacking) {
  const auto popup = co_await ShowInfo(std::move(data), stacking);
  if (popup) co_await popup->Closed();
}

Engine::Task<> ShowError(const char* title, const char* description,
                         Qtr::Popups::StackingOptions stacking = {}) {
  auto& texts = Engine::Texts::Current();
  return Show({.Title = texts.Get(title), .Description = texts.Get(description)}, stacking);
}

/// The description may name the friend.
Engine::Task<> ShowAboutFriend(const char* description, const std::string& name) {
  auto& texts = Engine::Texts::Current();
  return Show({.Title = texts.Get("Friends/error_title"),
               .Description = Qorvel::Core::Format(texts.Get(description), name)},
              Above);
}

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

Engine::Task<> FriendsPopupHelper::ShowFriendLeftTable(const std::string& name) {
  return ShowAboutFriend("Friends/friend_left_table", name);
}

Engine::Task<> FriendsPopupHelper::ShowUnknownError() {
  return ShowError("Friends/error_title", "Friends/unexpected_error", Above);
}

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
  return ShowError("League/sorry_title", description());
}

Engine::Task<> LeaguePopupHelper::ShowHaveNoTrophyError() {
  return ShowError("League/sorry_title", "League/complete_episodes");
}

Engine::Task<> LeaguePopupHelper::ShowLeagueClosedError() {
  return ShowError("League/sorry_title", "League/closed");
}

Engine::Task<> ShowSorry(const char* reason, Qtr::Popups::StackingOptions stacking) {
  return ShowError("Lobby/sorry", reason, stacking);
}

Engine::Task<> ShowNotice(const std::string& text) {
  return Show({.Title = Engine::Texts::Current().Get("Lobby/sorry"), .Description = text}, Above);
}

}  // namespace Glintara
