#include "game/start/change_scene_after_login_task.h"

#include "core/signals/signal_bus.h"
#include "framework/log/qtr_logger.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara::Tasks::ChangeSceneAfterLoginTask {

namespace {

/// False when no match is running, or the server's message about it makes no sense.
bool ResumeMatch() {
  const auto& user = Data::UserDataModel::Current();
  if (!user.LastGameData()) return false;
  const auto result = Data::GameManager::Current().Update(*user.LastGameData(), user.UserId());
  if (!result.IsSuccessful()) {
    Qtr::Systems::Logging::QtrLogger::Error("[ChangeSceneAfterLoginTask]::ResumeMatch " +
                                            result.ErrorInfo()->Message());
  }
  return result.IsSuccessful();
}

const char* NextScene() {
  if (ResumeMatch()) return Scenes::Game;
  return FirstTimeConfig::IsTutorialComplete() ? Scenes::Lobby : Scenes::TutorialLobby;
}

}  // namespace

void Execute() {
  // Who has played on another device needs no lessons here.
  if (Data::UserDataModel::Current().GameCount() > 0) FirstTimeConfig::CompleteTutorial();
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(NextScene());
}

}  // namespace Glintara::Tasks::ChangeSceneAfterLoginTask
