/*
 * Cuts the connection to a scripted game server while the player is in some state, runs the main
 * loop on, and looks at the scene asked for or the popup shown. Both tests map `ReconnectSignal`
 * to the chain before the cut, since that signal is what starts it. The first walks through the
 * stages of the first duel, the second lets another window take over the login.
 */
#include "game/start/reconnect_task_chain.h"

#include <gmock/gmock.h>

#include "engine/stage/graphics/text.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/connection_signals.h"
#include "game/start/login_fixture.h"
#include "testing/temporary_assets.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;

using ReconnectTaskChainTest = LoginFixture;

TEST_F(ReconnectTaskChainTest, WhoLosesTheConnectionInTheirFirstDuelPlaysOn) {
  Start();
  Testing::TemporaryAssets assets;
  assets.Write("layouts/GameScene.xml", "<Object/>");
  Qtr::Systems::SceneLoading::SceneLoadingSystem scenes;
  assets.Write("layouts/MatchMakeScene.xml", "<Object/>");
  scenes.LoadAndShowScene("MatchMakeScene");
  commands.Map<Config::ReconnectSignal>().To<TaskChains::ReconnectTaskChain>();
  // Forgets the last scene before the cut, so that an empty result means that nothing was asked
  // for in these seven seconds.
  const auto next_scene_after_cut = [this] {
    next_scene.clear();
    backend.Steer("cut 1000");
    main.Run(7s);
    EXPECT_TRUE(game_server.IsLoggedIn());
    return next_scene;
  };
  match.SetSessionAsSoftTutorial({});
  EXPECT_EQ(next_scene_after_cut(), "") << "its pages open soon";
  scenes.LoadAndShowScene("GameScene", 10s);
  match.SetSessionAsTutorial();
  EXPECT_EQ(next_scene_after_cut(), "") << "it opens just now";
  EXPECT_TRUE(scenes.IsTransitioning());
  // The scene takes ten seconds to open and the lambda has used seven, so four more bring it past
  // its end.
  main.Run(4s);
  EXPECT_EQ(next_scene_after_cut(), "");
  match.CompleteTutorial();
  EXPECT_EQ(next_scene_after_cut(), "TutorialLobbyScene");
  match.SetSessionAsSoftTutorial({});
  FirstTimeConfig::CompleteTutorial();  // the player has read all pages, and looks for a rival
  EXPECT_EQ(next_scene_after_cut(), "LobbyScene");
}

TEST_F(ReconnectTaskChainTest, WhoPlaysInAnotherWindowCanTakeTheGameBack) {
  Start();
  commands.Map<Config::ReconnectSignal>().To<TaskChains::ReconnectTaskChain>();
  bool is_taken_back = false;
  listening += SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().AddListener(
      [&] { is_taken_back = true; });
  backend.GameToken(1000);  // another window logs in
  backend.Steer("cut 1000");
  main.Run(20s);
  ASSERT_TRUE(Popup());
  EXPECT_THAT(Popup()->Child("Message")->Get<Engine::Text>()->GetText(),
              testing::HasSubstr("another window"));
  EXPECT_FALSE(Popup()->Child("Close")->IsShown()) << "only a choice takes the game back";
  EXPECT_FALSE(is_taken_back);
  Tap(*Popup()->Child("Action"));
  EXPECT_TRUE(is_taken_back);
  EXPECT_FALSE(Popup());

  is_taken_back = false;
  game_server.Connect();
  main.Run(5s);
  ASSERT_TRUE(Popup());
  // The popup goes away without a tap here, and that mustn't count as taking the game back.
  game_server.ForceDisconnect();  // the player returns to the login
  popups.ClearAndDismiss();
  main.Run(1s);
  EXPECT_FALSE(is_taken_back) << "it has begun already";
}

}  // namespace
}  // namespace Glintara
