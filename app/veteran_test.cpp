/*
 * Plays a veteran's start against the served backend, from the login to the lobby, and checks that
 * the name, the league and the friends are there and no popup covers the page.
 */
#include "app/veteran.h"

#include <gtest/gtest.h>

#include "app/game.h"
#include "app/served_game_fixture.h"
#include "framework/screens/popup_system.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/systems/friends_system.h"

namespace Glintara {
namespace {

TEST(VeteranTest, HasSomethingOnEachPageAndNothingInTheWay) {
  ServedGame world;
  Engine::Configuration player("social.player = noah");
  // The player's own setting comes first, then the world's are added, as the game reads a single
  // current configuration.
  player.Complete(world.configuration);
  const Engine::MakeCurrent<Engine::Configuration> current_player(player);
  Engine::Screen screen = Engine::Screen::InMemory(1080, 1920);
  Game game(world.main.loop, screen);
  game.drawing.SetWatched(false);
  const Engine::Handle login = BeginAsVeteran();

  world.Reach("LobbyScene");
  // Gives a popup that opens late the time to show up.
  for (int frame = 0; frame < 100; ++frame) world.Frame();
  EXPECT_EQ(Data::UserDataModel::Current().Name(), "Noah Birch");
  EXPECT_FALSE(Qtr::Popups::PopupSystem::Current().CurrentPopup());
  EXPECT_EQ(Data::LeagueModel::Current().UserLeague(), Data::ELeague::Junior);
  const auto friends = Systems::FriendsSystem::Current().Initialize();
  // The friends arrive through requests, so frames must run until they are complete.
  world.WaitFor([&] { return friends.IsCompleted(); }, "the friends");
  EXPECT_FALSE(Systems::FriendsSystem::Current().Friends().empty());
}

}  // namespace
}  // namespace Glintara
