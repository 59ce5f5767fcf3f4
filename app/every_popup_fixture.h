/*
 * Helps tests to go through the popups without a list of their own. The names come from the layout
 * files, OpenPopup shows the one with a given name and supplies sample data where its class needs
 * some, and Touchable then collects what can be tapped in it. OpenPopup needs a current popup
 * system and a current boosters model.
 */
#pragma once

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/stage/touch/touch_area.h"
#include "engine/storage/folders.h"
#include "framework/screens/popup_system.h"
#include "game/boosters/booster_coin_buy.h"
#include "game/boosters/challenge.h"
#include "game/match3/moves/booster_type.h"
#include "game/meta/feedback/feedback.h"
#include "game/meta/gifts/comeback_bonus.h"
#include "game/meta/gifts/daily_bonus.h"
#include "game/settings/settings.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/boosters_model.h"
#include "game/start/legal_update.h"
#include "game/start/recover_account.h"

/// For tests that open any popup and tap anything.
namespace Glintara {

inline std::vector<std::string> PopupNames() {
  std::vector<std::string> names;
  // Reading the folder means that a new layout whose name begins with "Popup - " is included by
  // itself.
  for (const auto& file : std::filesystem::directory_iterator(Engine::AssetsFolder() / "layouts")) {
    if (const std::string name = file.path().stem(); name.starts_with("Popup - ")) {
      names.push_back(name);
    }
  }
  // A directory has no fixed order; sorting gives the same sequence in each run.
  std::ranges::sort(names);
  return names;
}

/// With the data that the game would give it, if it needs any.
inline void OpenPopup(const std::string& popup) {
  using namespace Views::Popup;
  auto& popups = Qtr::Popups::PopupSystem::Current();
  // The popup for buying a booster takes the last of these, so there must be at least one attack
  // booster when it is opened.
  const auto& boosters =
      Data::BoostersModel::Current().GetSortedBoosters(Core::Match3::BoosterClass::Attack);
  const std::vector<Data::Bonus> gifts{{.BonusType = Data::ERewardType::Coin, .Amount = 50},
                                       {.BonusType = Data::ERewardType::Booster}};
  const Data::Reward reward{.BoosterRewards = {{Core::Match3::EBoosterType::Ice, 2}},
                            .CoinAward = 50,
                            .IsStreakMode = true};
  // The functions capture by reference and are called before OpenPopup returns, while the sample
  // data still exists. The table is built for each call, but at most one entry runs. A popup whose
  // class takes data needs an entry here; its key must equal the name of the layout.
  const std::map<std::string, std::function<void()>> with_data{
      {"Popup - Info",
       [&] {
         popups.ShowPopup<InfoPopup>(popup, InfoPopupData{.Title = "?", .ActionButtonText = "!"});
       }},
      {"Popup - Settings",
       [&] {
         popups.ShowPopup<Views::Popup::Settings>(popup, Views::Popup::Settings::Screenshot());
       }},
      {"Popup - Feedback", [&] { popups.ShowPopup<Feedback>(popup, FeedbackPopupData()); }},
      {"Popup - Challenge",
       [&] {
         popups.ShowPopup<Challenge>(popup, ChallengePopupData{.Name = "Mira", .UserId = 101});
       }},
      {"Popup - Booster Coin Buy",
       [&] { popups.ShowPopup<BoosterCoinBuy>(popup, boosters.back()); }},
      {"Popup - DailyBonus",
       [&] {
         popups.ShowPopup<DailyBonus>(
             popup, Data::DailyBonusResponse{
                        .CurrentDay = 9, .Bonuses = {7, gifts}, .TodayBonus = reward});
       }},
      {"Popup - ComebackBonus", [&] { popups.ShowPopup<ComebackBonus>(popup, reward); }},
      {"Popup - Recover Account",
       [&] { popups.ShowPopup<RecoverAccount>(popup, std::string("3000101")); }},
      {"Popup - Legal",
       [&] { popups.ShowPopup<LegalUpdate>(popup, Network::Rest::Response::WebLoginResponse()); }}};
  const auto found = with_data.find(popup);
  // A popup without an entry opens as a plain PopupBase. The cast to void gives both branches the
  // same type.
  found != with_data.end() ? found->second()
                           : void(popups.ShowPopup<Qtr::Popups::PopupBase>(popup));
}

/// What a finger can reach in it now.
inline std::vector<Engine::Ref<Engine::Object>> Touchable(Engine::Object& object) {
  std::vector<Engine::Ref<Engine::Object>> found;
  // A hidden object hides its children, so the whole branch is left out.
  if (!object.IsShown()) return found;
  if (object.Get<Engine::TouchArea>()) found.emplace_back(object);
  for (Engine::Object* child : object.Children()) {
    // An object comes before its children, in the order of the stage.
    std::ranges::copy(Touchable(*child), std::back_inserter(found));
  }
  return found;
}

}  // namespace Glintara
