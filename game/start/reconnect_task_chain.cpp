#include "game/start/reconnect_task_chain.h"

#include "core/signals/signal_bus.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/duel/game_manager.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/change_scene_after_login_task.h"
#include "game/start/game_server_authenticate_task.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::TaskChains {

using Network::GameService;
using Network::Socket::ErrorCodes;
using Network::Socket::Response::AuthenticateResponse;
using Views::Popup::ShowInfo;

namespace {

/// The first duel needs no server, so a new connection must not interrupt it, even while it opens.
/// Those who learn from pages are led to it by way of the search, and may also wait for their first
/// rival over its board.
bool IsInFirstDuel() {
  const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
  const auto& match = Data::GameManager::Current();
  const std::string& scene = scenes.CurrentSceneName();
  const bool has_pages = match.IsSoftTutorial() && !FirstTimeConfig::IsTutorialComplete();
  if (has_pages && scene == Scenes::MatchMake) return true;
  return (match.IsScripted() || has_pages) && (scene == Scenes::Game || scenes.IsTransitioning());
}

}  // namespace

Engine::Task<> ReconnectTaskChain::Run() {
  const Engine::Seconds start = Engine::Clock::Current().RealTime();
  int error = ErrorCodes::NoError;
  const auto listening = GameService::Current().RegisterForResponse<AuthenticateResponse>(
      [&error](const auto& answer) { error = answer.Error; });
  if (co_await Tasks::GameServerAuthenticateTask::Execute()) {
    Tracking::ConnectionTrackingHelper::Reconnect(Engine::Clock::Current().RealTime() - start);
    if (!IsInFirstDuel()) Tasks::ChangeSceneAfterLoginTask::Execute();
  } else if (error == ErrorCodes::UserNotFound) {
    co_await OfferToTakeTheGameBack();
  }
}

/// A token is valid until the next login, on any device. Here, the player has logged in elsewhere.
Engine::Task<> ReconnectTaskChain::OfferToTakeTheGameBack() {
  GameService::Current().ForceDisconnect();
  bool has_left = false;
  const auto leaving = GameService::Current().OnForceDisconnect([&] { has_left = true; });
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await ShowInfo({.Title = texts.Get("Lobby/elsewhere"),
                                        .Description = texts.Get("Lobby/elsewhere_desc"),
                                        .ActionButtonText = texts.Get("Lobby/play_here"),
                                        .HasCloseButton = false},
                                       Qtr::Popups::Replacing);
  if (popup) co_await popup->Answer();
  if (has_left) co_return;  // they log in anew already
  Pennoro::Core::Signals::SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().Emit();
}

}  // namespace Glintara::TaskChains
