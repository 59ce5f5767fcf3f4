/*
 * Plays the whole game against a backend and checks that players get from scene to scene, return
 * after long absences and can quit anywhere. WholeGame runs frames until a scene is reached, with
 * the backend of its base. The last test uses real sockets and the real clock instead, and sets up
 * its own backend and configuration.
 */
#include <gmock/gmock.h>
#include <string>
#include <thread>

#include "app/game.h"
#include "app/game_log.h"
#include "app/served_game_fixture.h"
#include "backend/settings/client_settings.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "framework/screens/popup_system.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

/// The game as players have it.
struct WholeGame : ServedGame {
  // The game exists by now but has run no frame, so the lessons are marked as done in time.
  WholeGame() {
    game.drawing.SetWatched(false);
    FirstTimeConfig::CompleteAllForNext();
  }

  void Frame() override { main.Frame(); }
  void Run(int frames) {
    for (int i = 0; i < frames; ++i) Frame();
  }

  // The name alone isn't enough, as the scene may still be in transition. Gives up after 3600
  // frames, and looks once more after the last.
  bool Reaches(const std::string& scene) {
    const auto& scenes = SceneLoadingSystem::Current();
    const auto is_there = [&] {
      return scenes.CurrentSceneName() == scene && !scenes.IsTransitioning();
    };
    for (int i = 0; i < 3600 && !is_there(); ++i) Frame();
    return is_there();
  }

  void BeAwayFor(Engine::Seconds time) {
    game.Pause();
    std::thread([&] { main.clock.Advance(time); }).join();  // only this thread stands still
    game.Resume();
  }

  /// What a message box says, as one about an error.
  static std::string Message() {
    // Other popups give an empty text, so they aren't mistaken for an error.
    const auto popup = PopupSystem::Current().CurrentPopup();
    return popup && dynamic_cast<Views::Popup::InfoPopup*>(popup.Get())
               ? popup->Owner().Child("Message")->Get<Engine::Text>()->GetText()
               : "";
  }

  const GameLog log;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Game game{main.loop, screen};
};

/// Also when the player leaves again during the login that follows the first long absence.
TEST(WholeGameTest, WhoeverWasAwayForLongGetsBackToTheLobby) {
  WholeGame player;
  ASSERT_TRUE(player.Reaches("LobbyScene")) << player.Message();
  // Frames 0, 6, 12 and so on to 96, so that the second absence hits the login at different
  // moments.
  for (int frames = 0; frames < 100; frames += 6) {
    SCOPED_TRACE(frames);
    player.BeAwayFor(190s);
    player.Run(frames);
    player.BeAwayFor(190s);
    // Lets the game notice the absence first; otherwise a lobby from before it could count as
    // reached.
    player.Run(2);
    ASSERT_TRUE(player.Reaches("LobbyScene")) << player.Message();
    EXPECT_EQ(player.Message(), "");
  }
}

TEST(WholeGameTest, EndsInEveryScene) {
  // The number says how far the player gets: 0 quits after three frames, 1 in the lobby, 2 while
  // matching, 3 at the table and 4 after the game.
  for (int scene = 0; scene < 5; ++scene) {
    SCOPED_TRACE(scene);
    WholeGame player;
    player.Run(3);
    if (scene > 0) ASSERT_TRUE(player.Reaches("LobbyScene")) << player.Message();
    if (scene > 1) {
      SignalBus::Get<Config::ChangeSceneSignal>().Emit("MatchMakeScene");
      ASSERT_TRUE(player.Reaches("MatchMakeScene")) << player.Message();
    }
    // No signal is needed here: the match leads to the table by itself.
    if (scene > 2) ASSERT_TRUE(player.Reaches("GameScene")) << player.Message();
    if (scene > 3) {
      player.Run(60);
      Network::GameService::Current().SendRequest(Network::Socket::Request::LeaveTableRequest());
      ASSERT_TRUE(player.Reaches("GameEndScene")) << player.Message();
    }
    player.game.Quit();
  }
}

/// As with servers in a process of their own: through sockets, and in real time.
TEST(WholeGameTest, GetsThroughTheNetwork) {
  const Engine::TemporaryDataFolder data_folder;
  Engine::Random chance{3};
  Servers::Backend backend(Engine::Clock::Current(), chance);
  // Must listen before its address is put into the configuration, which in turn must be current
  // before the game is made.
  backend.Listen();
  Engine::Configuration configuration(Qorvel::Core::Format(
      "services.address = {0}/\nservices.app-id = {1}\ngame.address = {0}/game\n"
      "game.login-salt = {2}\n",
      backend.Url(), Servers::ClientSettings::AppId, Servers::ClientSettings::LoginSalt));
  const Engine::MakeCurrent<Engine::Configuration> current_configuration(configuration);
  Engine::FrameLoop loop(Engine::Clock::Current(), chance);
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Game game(loop, screen);
  game.drawing.SetWatched(false);

  const auto& scenes = SceneLoadingSystem::Current();
  // 6000 rounds of at least 10 ms allow a minute or more. The lessons aren't marked as done here,
  // so the way leads to the tutorial's lobby.
  for (int i = 0; i < 6000 && scenes.CurrentSceneName() != "TutorialLobbyScene"; ++i) {
    loop.RunFrame();
    std::this_thread::sleep_for(10ms);
  }
  EXPECT_EQ(scenes.CurrentSceneName(), "TutorialLobbyScene") << WholeGame::Message();
  EXPECT_TRUE(Network::GameService::Current().IsLoggedIn());
}

}  // namespace
}  // namespace Glintara
