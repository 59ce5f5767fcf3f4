/*
 * Ties the game's systems together: the constructor binds signals to listeners and to commands or
 * task chains, then reports the start of the app. A login for another user replaces the player's
 * models. The platform's pause, resume and quit come in through the last two methods, which pass
 * them on as signals, logs and telemetry. A long absence thereby comes back as a signal that
 * `BindSignals` has mapped to the return to the login.
 */
#include "app/shell.h"

#include <chrono>

#include "app/post_web_service_login_command.h"
#include "app/return_to_login_chain.h"
#include "core/device/device_info_base.h"
#include "core/dispatchers/application_lifecycle.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/console.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/change_scene_task_chain.h"
#include "game/meta/league/show_league_task_chain.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/application_signals.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_chain.h"
#include "game/start/reconnect_task_chain.h"
#include "game/systems/push_tags.h"
#include "game/tracking/session_tracking.h"
#include "game/tracking/tracker_util.h"

namespace Glintara {

using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;
using Qorvel::Core::Util::ApplicationLifecycle;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Tasks::Chains::ChangeSceneTaskChain;

namespace {

/// Remembers whether the player is in a match.
void SaveGameState() {
  const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
  // Any scene but the game scene counts as no match, so the answer depends on when this is called.
  Tracking::TrackerUtil::SaveGameState(scenes.CurrentSceneName() == Scenes::Game);
}

}  // namespace

Shell::Shell() {
  Engine::Texts::Current().FollowDevice(
      _packages.services.Get<Qorvel::Core::Platform::DeviceInfoBase>()->PreferredLanguage());
  BindSignals();
  BindTracking();
  Online().StartPeriodicCheck();
  // Sets the state at the start; the listener below repeats it after an update of any setting,
  // which is harmless as the value is read anew.
  Systems::SetPushWanted();
  _listening +=
      _systems.user_config.OnUpdate([](Data::UserConfigType) { Systems::SetPushWanted(); });
}

void Shell::BindSignals() {
  _listening +=
      SignalBus::Get<Config::PostWebServiceLoginSignal>().AddListener([this](const auto& login) {
        // A login of the same user, as after a reconnect, keeps the models and what they hold.
        if (login.UserId == _player->user_data.UserId()) return;
        // The new player is complete before the old one is destroyed, so for a moment both exist.
        // The two calls below come after the exchange and find only the new one.
        _player = std::make_unique<Player>(_packages.services, login.UserId);
        FirstTimeConfig::TakeOver();
        Systems::FacebookConnectSystem::TakeOver();
      });
  _commands.Map<Config::ChangeSceneSignal>().To<ChangeSceneTaskChain>();
  _commands.Map<Config::ChangeSceneWithDelaySignal>().To<ChangeSceneTaskChain>();
  _commands.Map<Config::ShowLeagueSignal>().To<Tasks::ShowLeagueTaskChain>();
  _commands.Map<Config::PostAttachAccountSignal>().To<ReturnToLoginChain>();
  _commands.Map<Config::ReconnectAfterTimeLapseSignal>().To<ReconnectAfterTimeLapseChain>();
  _commands.Map<Config::LoginSignal>().To<TaskChains::LoginChain>();
  _commands.Map<Config::ReconnectSignal>().To<TaskChains::ReconnectTaskChain>();
  // This signal also has the listener above, which is added first and exchanges the player for the
  // one who has logged in.
  _commands.Map<Config::PostWebServiceLoginSignal>().To<PostWebServiceLoginCommand>();
}

void Shell::BindTracking() {
  _listening += _systems.scene_loading.OnSceneLoadCompleted(
      [](const std::string& name) { Engine::Console::Log("SceneName: " + name); });
  auto& consent = _systems.att.Service();
  _listening += consent.OnSeen(Tracking::AppTrackingHelper::IdfaPopupSeen);
  _listening += consent.OnAccepted([] { Tracking::AppTrackingHelper::IdfaPopupAction(true); });
  _listening += consent.OnRejected([] { Tracking::AppTrackingHelper::IdfaPopupAction(false); });
  _listening += _systems.game_service.OnDisconnected([](Qtr::Network::DisconnectReason reason) {
    Tracking::ConnectionTrackingHelper::Disconnect(reason);
    // Saved at the moment of the disconnect, while the current scene still tells whether it struck
    // during a match.
    SaveGameState();
  });
  // The listener keeps a reference, so the log has to outlive the subscription.
  auto& log = _systems.login_log;
  _listening += _systems.game_server.OnSocketError(
      [&log](const auto& name, const auto& message) { log.OnSocketError(name, message); });

  // Reported after the listeners are bound, so that whatever the start sets off finds them in
  // place.
  Tracking::AppTrackingHelper::OnAppStarted();
  log.OnAppStarted();
}

void Shell::OnApplicationPause(bool is_paused, Engine::Seconds away) {
  _packages.services.Get<ApplicationLifecycle>()->Pause(is_paused);
  _systems.crash_reporter.Trace("SystemsProvider", {{"method", "OnApplicationPause"},
                                                    {"paused", Qorvel::Core::ToText(is_paused)}});
  QtrLogger::Info(Format("[GameService]::OnApplicationPause {0}", is_paused));
  QtrLogger::Info(Format("[GameTransportClient]::OnApplicationPause Heartbeat {0}.",
                         is_paused ? "paused" : "resumed"));
  // Comes before the signals below, since a reconnect would lead to another scene and the match
  // would no longer be seen.
  SaveGameState();

  if (is_paused) {
    SignalBus::Get<Config::ApplicationPausedSignal>().Emit();
    Tracking::InterruptionTrackingHelper::Pause();
  } else {
    // Rounded before the comparison, so the limit and both receivers below use the same number.
    // With a limit of 30 s, for example, 29.9996 s would become 30 s and count as too long.
    away = std::chrono::round<std::chrono::milliseconds>(away);
    // Goes out before the resumed signal, which follows however long the player was away. Exactly
    // the allowed time is already too long.
    if (away >= AllowedPausedTime) SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().Emit();
    SignalBus::Get<Config::ApplicationResumedSignal>().Emit(away);
    Tracking::InterruptionTrackingHelper::Resume(away);
  }
  // Sent both ways: false on a pause, true on a return, and after the more specific signals.
  SignalBus::Get<Config::ApplicationFocusChangedSignal>().Emit(!is_paused);
  if (!is_paused) Systems::SendPushTags();
}

void Shell::OnApplicationQuit() {
  _packages.services.Get<ApplicationLifecycle>()->Stop();
  _systems.login_log.OnApplicationQuit();
  _systems.crash_reporter.Trace("Systems", {{"method", "OnApplicationShutdown"}});
}

}  // namespace Glintara
