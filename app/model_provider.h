/*
 * Keeps the game's models together as plain members of one struct, so that they are made and
 * destroyed as one.
 */
#pragma once

#include "core/files/preferences.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/new_version_model.h"
#include "game/shell/models/shop_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara {

/// What the game knows.
struct ModelProvider {
  Data::UserDataModel user_data;
  // Has to stay above `game_manager`, whose initializer takes it: members are made in the order of
  // their declaration.
  Qorvel::Core::Util::Preferences preferences;
  // The clock is looked up while the struct is being made, so the right one must be current by
  // then.
  Data::GameManager game_manager{Engine::Clock::Current(), preferences};
  Data::BoosterManager booster_manager;
  Data::UserConfigModel user_config;
  Data::BoostersModel boosters;
  Data::DailyBonusModel daily_bonus;
  Data::EpisodesModel episodes;
  Data::StreakModel streak;
  Data::LeagueModel league;
  Data::NewVersionModel new_version;
  Data::ShopModel shop;
};

}  // namespace Glintara
