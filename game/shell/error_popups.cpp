#include "game/shell/error_popups.h"

#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"
#include "game/shell/info_popup.h"

namespace Glintara {

using namespace Views::Popup;

namespace {

Engine::Task<> ShowError(const char* title, const char* description) {
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<InfoPopup>(
      "Popup - Info",
      InfoPopupData{.Title = texts.Get(title), .Description = texts.Get(description)}, {},
      Qtr::Popups::EPopupPriority::High);
  if (popup) co_await popup->Closed();
}

}  // namespace

Engine::Task<> FriendsPopupHelper::ShowFriendsTaskFailPopup(int error_code) {
  constexpr int VersionsDiffer = 26;
  constexpr int FriendIsPlaying = 29;
  return ShowError("Friends/error_title",
                   error_code == FriendIsPlaying  ? "Friends/friend_game_error"
                   : error_code == VersionsDiffer ? "Friends/version_error"
                                                  : "Friends/unexpected_error");
}

Engine::Task<> FriendsPopupHelper::ShowUnknownError() {
  return ShowError("Friends/error_title", "Friends/unexpected_error");
}

Engine::Task<> LeaguePopupHelper::ShowLeagueTaskFailPopup(int error_code) {
  const auto description = [error_code] {
    switch (error_code) {
      case 404:
      case 70:
        return "League/user_not_found";
      case 500:
        return "League/server_error";
      case 71:
        return "League/complete_episodes";
      case 72:
        return "League/cache_error";
      case 73:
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

Engine::Task<> LobbyPopupHelper::ShowUnexpectedError() {
  return ShowError("Lobby/sorry", "Lobby/unexpected_err");
}

}  // namespace Glintara
