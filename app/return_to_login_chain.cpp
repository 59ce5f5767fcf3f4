#include "app/return_to_login_chain.h"

#include "engine/runtime/waits.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/web_service.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_chain.h"
#include "game/tracking/session_tracking.h"

namespace Glintara {

ReturnToLoginChain::ReturnToLoginChain() {
  TaskChains::LoginChain::Abandon();
}

Engine::Task<> ReturnToLoginChain::Run() {
  Qtr::Popups::PopupSystem::Current().ClearAndDismiss();
  Network::GameService::Current().ForceDisconnect();
  Qtr::Web::WebService::Current().Update({}, {});  // whoever has asked for something has gone
  return Qtr::Systems::SceneLoading::SceneLoadingSystem::Current().LoadAndShowScene(Scenes::Login);
}

Engine::Task<> ReconnectAfterTimeLapseChain::Run() {
  const Engine::Seconds start = Engine::Clock::Current().RealTime();
  auto& server = Network::GameService::Current();
  bool has_ended = !server.IsLoggedIn();
  const auto listening = server.OnDisconnected([&](auto) { has_ended = true; });
  co_await ReturnToLoginChain::Run();
  co_await Engine::Until([&] { return has_ended; });
  Tracking::ConnectionTrackingHelper::Reconnect(Engine::Clock::Current().RealTime() - start);
}

}  // namespace Glintara
