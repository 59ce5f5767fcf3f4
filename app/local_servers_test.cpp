#include "app/local_servers.h"

#include <gtest/gtest.h>

#include "app/game.h"
#include "app/served_game.h"

namespace Glintara::LocalServers {
namespace {

using Servers::ClientSettings::Notice;

TEST(KeeperOfLocalServers, StartsThemAgainAndSeesWhereTheyAre) {
  ServedGame served;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Game game(served.main.loop, screen);
  game.drawing.SetWatched(false);
  const Engine::TemporaryFolder folder;
  const News last{.notice = {.Port = 1000, .GamePort = 2000}, .folder = folder.Path()};
  last.notice.Write(folder.Path());
  Notice now = last.notice;
  const Keeper keeper(game.shell.Online(), last, [&] { now.Write(folder.Path()); });
  served.WaitFor([] { return Network::GameService::Current().IsLoggedIn(); }, "the login");

  const auto lose_servers = [&] {
    served.backend.Steer("cut 1000");
    for (int i = 0; i < 40; ++i) served.Frame();
  };
  lose_servers();
  EXPECT_FALSE(keeper.HaveMoved());
  now.GamePort = 2001;
  lose_servers();
  EXPECT_TRUE(keeper.HaveMoved());
}

}  // namespace
}  // namespace Glintara::LocalServers
