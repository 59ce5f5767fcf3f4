#include "app/return_to_login_chain.h"

#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/protocol/connection/game_service.h"
#include "game/start/login_chain.h"

namespace Glintara {

ReturnToLoginChain::ReturnToLoginChain() {
  TaskChains::LoginChain::Abandon();
}

Engine::Task<> ReturnToLoginChain::Run() {
  Qtr::Popups::PopupSystem::Current().ClearAndDismiss();
  Network::GameService::Current().ForceDisconnect();
  return Qtr::Systems::SceneLoading::SceneLoadingSystem::Current().LoadAndShowScene("LoginScene");
}

}  // namespace Glintara
