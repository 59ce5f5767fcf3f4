/*
 * Lets a keeper watch a folder that the test fills itself: the function handed in as `start` only
 * writes a notice there, where the real one would start the servers.
 */
#include "app/local_servers.h"

#include <fstream>
#include <gtest/gtest.h>

#include "app/game.h"
#include "app/served_game_fixture.h"

namespace Glintara::LocalServers {
namespace {

using Servers::ClientSettings::Notice;

TEST(KeeperOfLocalServers, StartsThemAgainAndSeesWhereTheyAre) {
  ServedGame served;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Game game(served.main.loop, screen);
  game.drawing.SetWatched(false);
  const Engine::TemporaryFolder folder;
  Notice now{.Port = 1000, .GamePort = 2000};
  now.Write(folder.Path());
  const News last{.settings = Servers::ClientSettings::Text(folder.Path()),
                  .notice = now,
                  .folder = folder.Path()};
  // `now` is held by reference, so the port that is changed below is what the next start writes.
  const Keeper keeper(game.shell.Online(), last, [&] { now.Write(folder.Path()); });
  served.WaitFor([] { return Network::GameService::Current().IsLoggedIn(); }, "the login");

  const auto wait = [&] {
    for (int i = 0; i < 40; ++i) served.Frame();
  };
  wait();
  EXPECT_FALSE(keeper.HaveMoved());
  now.GamePort = 2001;
  served.backend.Steer("cut 1000");
  wait();
  EXPECT_TRUE(keeper.HaveMoved());
  // The answer can turn back: with the old notice in place again, the game's servers count as
  // found.
  last.notice.Write(folder.Path());
  wait();
  EXPECT_FALSE(keeper.HaveMoved());
  std::ofstream(folder.Path() / "store-public.pem") << "another key";
  wait();
  EXPECT_TRUE(keeper.HaveMoved());
}

}  // namespace
}  // namespace Glintara::LocalServers
