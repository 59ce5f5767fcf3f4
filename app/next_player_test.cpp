/*
 * Plays as one player with a past, logs him out and goes on as a guest in the same running game,
 * to see that nothing of the first player is left. What could stay behind is put there on purpose
 * before the logout: a message from the servers and a key in the preferences. The checks then look
 * at the lobby, the preferences and the models.
 */
#include <gtest/gtest.h>

#include "app/game.h"
#include "app/served_game_fixture.h"
#include "app/veteran.h"
#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {
namespace {

TEST(NextPlayerTest, IsToldAndShownNothingOfTheLastOne) {
  ServedGame world;
  Engine::Configuration noah("social.player = noah");
  // Noah's line is there first, and the world's configuration only fills in the rest.
  noah.Complete(world.configuration);
  const Engine::MakeCurrent<Engine::Configuration> current_player(noah);
  Engine::Screen screen = Engine::Screen::InMemory(1080, 1920);
  Game game(world.main.loop, screen);
  game.drawing.SetWatched(false);
  const Engine::Handle login = BeginAsVeteran();
  world.Reach("LobbyScene");
  for (int frame = 0; frame < 60; ++frame) world.Frame();

  // Noah leaves before he has seen the chest of a new episode.
  world.backend.Steer("send 103 00 00 00 07 96 13 00 64 0d 10 01");
  Data::PlayerPreferences::Current().SetBool(Data::GameManager::HasWonKey, true);
  // The message needs some frames to reach the game while Noah is still logged in.
  for (int frame = 0; frame < 10; ++frame) world.Frame();
  const auto gone = Qtr::Systems::Authentication::QisAuthentication::Current().Logout();
  world.WaitFor([&] { return gone.IsCompleted(); }, "the end of the account");
  Pennoro::Core::Signals::SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
  world.Reach("LoginScene");
  Testing::Tap(*Engine::Stage::Current().ActiveScene().Child("Guest"));
  world.Reach("TutorialLobbyScene");  // Noah's lessons were his
  // The guest lands in the lobby of the lessons; the signal takes the test to the real one without
  // playing them.
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
  world.Reach("LobbyScene");

  // Taken only now, because the active scene is another object after each change of scenes.
  const Engine::Object& lobby = Engine::Stage::Current().ActiveScene();
  const auto daily_gift = [] { return Qtr::Popups::PopupSystem::Current().CurrentPopup(); };
  world.WaitFor([&] { return daily_gift() && daily_gift()->IsVisible(); }, "the daily gift");
  for (int frame = 0; frame < 60; ++frame) world.Frame();  // people need time
  Testing::Tap(*daily_gift()->Owner().Child("Claim"));
  for (int frame = 0; frame < 300; ++frame) {
    world.Frame();
    // Looks in each frame, not just after the last: a chest that shows up for a moment is wrong,
    // too.
    ASSERT_FALSE(lobby.Child("EpisodeChest")->IsShown()) << "a gift that was Noah's";
  }
  EXPECT_FALSE(Data::PlayerPreferences::Current().HasKey(Data::GameManager::HasWonKey));
  EXPECT_EQ(Data::LeagueModel::Current().UserLeague(), Data::ELeague::None);
  EXPECT_EQ(lobby.Child("CoinCounter/Count")->Get<Engine::Text>()->GetText(),
            std::to_string(Data::UserDataModel::Current().Coins()));
}

}  // namespace
}  // namespace Glintara
