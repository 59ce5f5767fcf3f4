/*
 * Leads the player back to the login scene. The constructor asks for the scene, then abandons a
 * running login and disconnects, all before the chain runs; `Run` clears what is left and loads
 * the scene.
 */
#include "app/return_to_login_chain.h"

#include <string>

#include "engine/runtime/clock.h"
#include "framework/screens/popup_system.h"
#include "framework/web/web_service.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_chain.h"
#include "game/tracking/session_tracking.h"

namespace Glintara {

using Qtr::Systems::SceneLoading::SceneLoadingSystem;

ReturnToLoginChain::ReturnToLoginChain()
    : _wish(SceneLoadingSystem::Current().Wish({.scene_name = Scenes::Login, .is_final = true})) {
  TaskChains::LoginChain::Abandon();
  Network::GameService::Current().ForceDisconnect();
}

Engine::Task<> ReturnToLoginChain::Run() {
  auto& popups = Qtr::Popups::PopupSystem::Current();
  // Popups open now go at once. `closing` lives until this coroutine ends, so the clearing is
  // repeated after any scene load completed meanwhile.
  popups.ClearAndDismiss();
  // The last screen may open others until the login is there.
  const auto closing = SceneLoadingSystem::Current().OnSceneLoadCompleted(
      [&popups](const std::string&) { popups.ClearAndDismiss(); });
  Qtr::Web::WebService::Current().Update({}, {});  // whoever has asked for something has gone
  co_await SceneLoadingSystem::Current().LoadAndShowScene(_wish);
}

Engine::Task<> ReconnectAfterTimeLapseChain::Run() {
  const Engine::Seconds start = Engine::Clock::Current().RealTime();
  // Named with its class, since a plain `Run()` would call this override again without end.
  co_await ReturnToLoginChain::Run();
  Tracking::ConnectionTrackingHelper::Reconnect(Engine::Clock::Current().RealTime() - start);
}

}  // namespace Glintara
