/*
 * Keeps the models, the duel and the systems of one player together, so that they begin and end
 * with this object. Members are made in the order of their declaration and destroyed in reverse:
 * the systems come after the models and are gone before them. Only the user id and the social
 * network come in through the constructor.
 */
#pragma once

#include "analytics/acquisition/tracker.h"
#include "core/container/qdk.h"
#include "framework/adapters/facebook_service.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/shop_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/systems/challenge_system.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/fetch_friends.h"
#include "game/systems/friends_system.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/league_system.h"
#include "game/systems/user_info_update_system.h"
#include "game/systems/user_ui_system.h"

namespace Glintara {

/// What the game knows of the player, and does for them. Somebody else gets a new one, so that
/// nothing in here has to be cleared for them.
struct Player {
  Player(const Qorvel::Core::Qdk& services, std::int64_t user_id)
      : preferences(user_id),
        friends([network = services.Get<Qtr::Systems::Authentication::FacebookService>()] {
          // Friends are fetched when the system calls this function, not while the player is
          // constructed. It holds the network itself, not `services`.
          return Systems::FetchFriends(network);
        }) {}

  Data::UserDataModel user_data;
  Data::PlayerPreferences preferences;
  // Takes `preferences`, which therefore has to be declared above it.
  Data::GameManager game_manager{Engine::Clock::Current(), preferences};
  // Keeps the tracker subscribed to the end of the tutorial. Declared after `game_manager`, the
  // handle is released before the manager is destroyed.
  const Engine::Handle tutorial =
      game_manager.OnTutorialCompleted(Qorvel::Metrics::UserAcquisition::Tracker::OnFTUECompleted);
  Data::BoosterManager booster_manager;
  Data::BoostersModel boosters;
  Data::DailyBonusModel daily_bonus;
  Data::EpisodesModel episodes;
  Data::StreakModel streak;
  Data::LeagueModel league;
  Data::ShopModel shop;

  Systems::UserInfoUpdateSystem user_info_update;
  Systems::GameEndStateSystem game_end_state;
  Systems::LeagueSystem league_news;
  Systems::FriendsSystem friends;
  Systems::ChallengeSystem challenge;
  Systems::FacebookConnectSystem facebook_connect;
  Systems::UserUISystem user_ui;
};

}  // namespace Glintara
