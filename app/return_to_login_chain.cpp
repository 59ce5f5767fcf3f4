#include "app/return_to_login_chain.h"

#include "engine/runtime/waits.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara {

Engine::Task<> ReturnToLoginChain::Run() {
  auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
  Qtr::Popups::PopupSystem::Current().ClearAndDismiss();
  Network::GameService::Current().ForceDisconnect();
  co_await Engine::Until([&scenes] { return !scenes.IsTransitioning(); });
  co_await scenes.LoadAndShowScene("LoginScene");
}

}  // namespace Glintara
