#include "game/meta/league/league_tasks.h"

#include <utility>

#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "game/meta/league/chest/league_reward_popup.h"
#include "game/meta/league/league.h"
#include "game/meta/league/league_end.h"
#include "game/meta/league/league_tutorial.h"
#include "game/meta/league/save_multiplier.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Tasks {

using namespace Views::League;
using namespace std::chrono_literals;
using Data::LeagueModel;
using Data::PlayerPreferences;
using Engine::Task;
using Qtr::Popups::Above;
using Qtr::Popups::PopupSystem;
using Qtr::Popups::Replacing;

namespace {

/// How many trophies the player had when last welcomed to the leagues.
constexpr auto LastWelcomedTrophyKey = "LastWelcomedTrophyCount";

/// Greets players who have just joined their first league.
class LeagueWelcome final : public Qtr::Popups::PopupBase {};
const Engine::LayoutTag<LeagueWelcome> Tag("LeagueWelcome");

/// Shows the chest, which replaces the popup that is open.
Task<> ShowChest(Data::LeagueRewardClaimResponse claim) {
  if (RewardsOf(claim).empty()) {
    co_return Qtr::Systems::Logging::QtrLogger::Warn("[LeagueRewardTableView]::Rewards are null!");
  }
  const auto popup = co_await PopupSystem::Current().ShowPopup<LeagueRewardPopup>(
      "Popup - LeagueReward", claim, Replacing);
  if (!popup || !co_await popup->Answer()) {  // it was interrupted: the next lobby shows it again
    co_return LeagueModel::Current().SaveRewardClaimResponse(std::move(claim));
  }
  if (popup) co_await popup->Closed();
  co_await Engine::Delay(1.5s);  // while the gifts fly to what the player has already
}

}  // namespace

Task<bool> ShowLeagueWelcomePopupTask::Execute() {
  auto& league = LeagueModel::Current();
  const std::int64_t trophies = Data::UserDataModel::Current().Trophy();
  if (!league.ShowTutorial() ||
      trophies == PlayerPreferences::Current().GetLong(LastWelcomedTrophyKey, -1)) {
    co_return false;
  }
  const auto popup =
      co_await PopupSystem::Current().ShowPopup<LeagueWelcome>("Popup - LeagueWelcome", Replacing);
  if (!popup) co_return false;
  league.ResetTutorial();
  PlayerPreferences::Current().SetLong(LastWelcomedTrophyKey, trophies);
  co_await popup->Closed();
  co_return true;
}

Task<> ShowLeagueTutorialTask::Execute() {
  auto& league = LeagueModel::Current();
  if (!league.ShowTutorial()) co_return;
  const auto popup = co_await PopupSystem::Current().ShowPopup<LeagueTutorial>(
      "Popup - LeagueTutorial", true, Above);
  if (!popup) co_return;
  league.ResetTutorial();
  co_await popup->Closed();
}

Task<> ShowLeagueTask::Execute(bool is_from_lobby) {
  const auto popup =
      co_await PopupSystem::Current().ShowPopup<League>("Popup - League", is_from_lobby, Above);
  if (popup) co_await popup->Closed();
}

Task<> ShowLeagueEndPopupTask::Execute() {
  auto& league = LeagueModel::Current();
  auto claim = league.TryConsumeClaimResponse();
  if (!claim) co_return;
  const auto popup =
      co_await PopupSystem::Current().ShowPopup<LeagueEnd>("Popup - LeagueEnd", *claim, Above);
  if (!popup) co_return;
  if (!co_await LeagueEnd::Continued(popup)) {
    // Another popup, like a challenge, has replaced this one. The lobby shows it again the next
    // time it opens.
    co_return league.SaveRewardClaimResponse(*std::move(claim));
  }
  co_await ShowChest(*std::move(claim));
  if (popup) co_await popup->Dismiss();  // no chest has replaced the popup
}

Task<> ShowSaveMultiplierPopupTask::Execute() {
  const auto offer = LeagueModel::Current().SaveMultiplierResponse();
  if (!offer) co_return;
  const auto popup = co_await PopupSystem::Current().ShowPopup<SaveMultiplier>(
      "Popup - MultiplierSave", *offer, Above);
  if (popup) co_await popup->Closed();
}

}  // namespace Glintara::Tasks
