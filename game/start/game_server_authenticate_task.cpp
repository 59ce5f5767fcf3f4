/*
 * Sends the player's token to the game server and passes the answer on to the models and the
 * systems that build on them. Without an answer it returns false before any of these models has
 * changed, so the caller can connect again and repeat it.
 */
#include "game/start/game_server_authenticate_task.h"

#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/systems/push_tags.h"
#include "game/systems/user_ui_system.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Tasks::GameServerAuthenticateTask {

Engine::Task<bool> Execute() {
  using Qtr::Systems::Logging::QtrLogger;
  QtrLogger::Info("[GameServerAuthenticateTask]::Execute");
  auto& user = Data::UserDataModel::Current();
  // Called before the login, while the user model still holds what it had before the server's
  // answer.
  Tracking::AccountLoginTrackingHelper::SetOldGenus();
  auto login = Network::GameService::Current().LogIn(user.GameServerToken());
  Tracking::AccountLoginTrackingHelper::AccountLogin();
  const auto answer = co_await std::move(login);
  if (!answer) co_return false;
  QtrLogger::Info("[GameServerAuthenticateTask]::OnGameServerLogin");
  Data::LeagueModel::Current().Reset();
  user.Update(*answer);
  Systems::UserUISystem::Current().Initialize();
  Data::BoostersModel::Current().SetInventory(answer->Inventory);
  Data::StreakModel::Current().Update(*answer);
  Systems::SendPushTags();
  co_return true;
}

}  // namespace Glintara::Tasks::GameServerAuthenticateTask
