/*
 * Runs the client's GameService against a Backend in the same process, joined by WireTransports
 * instead of a network. Both sides are driven by one stepped loop, so a test starts something,
 * calls main.Run to let it happen, and only then looks at the result.
 */
#include "game/protocol/connection/game_service.h"

#include <gmock/gmock.h>

#include "backend/servers/wire_transport.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/requests.h"
#include "testing/stepped_loop.h"

namespace Glintara::Servers {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Request::MatchMakeRequest;
using Network::Socket::Response::JoinTableResponse;
using Network::Socket::Response::StartGameResponse;
using testing::SizeIs;

constexpr int Mira = 101;

/// The client's own connection to the game server.
class GameServiceTest : public testing::Test {
 protected:
  GameServiceTest() {
    service.SetAvailableServers({{"a", 1}});
    service.Connect();
    main.Run(0.1s);
  }

  bool LogIn(const std::string& token) {
    const auto login = service.LogIn(token);
    main.Run(0.1s);
    return login.Result().has_value();
  }

  // The order matters: each member is built from ones above it, and destruction runs the other
  // way, so the service goes before the client, wires and backend it uses.
  Testing::SteppedLoop main;
  Backend backend{main.clock, main.random};
  WireTransports wires{backend};
  Qtr::Network::GameTransportClient client{wires};
  Network::GameService service{client};
};

TEST_F(GameServiceTest, ARefusedPlayerMayTryAgainAndStaysAsLongAsTheyLike) {
  EXPECT_FALSE(LogIn("wrong"));
  EXPECT_TRUE(LogIn(backend.GameToken(Mira)));
  main.Run(1min);
  EXPECT_TRUE(service.IsLoggedIn());
}

TEST_F(GameServiceTest, APlayerComesBackToTheirMatch) {
  std::optional<StartGameResponse> board;
  const auto listener =
      service.RegisterForResponse<StartGameResponse>([&](const auto& start) { board = start; });
  EXPECT_TRUE(LogIn(backend.GameToken(Mira)));
  service.SendRequest(MatchMakeRequest());
  main.Run(20s);
  // Without a started match there is nothing to come back to, so the test stops here.
  ASSERT_TRUE(board);

  backend.Steer("cut 101");
  main.Run(0.1s);
  EXPECT_FALSE(service.IsLoggedIn());
  EXPECT_TRUE(service.IsConnected());
  // Connect is not called again: after the cut only the login has to be repeated.
  const auto login = service.LogIn(backend.GameToken(Mira));
  main.Run(0.1s);
  EXPECT_TRUE(login.Result()->GameState);
}

}  // namespace
}  // namespace Glintara::Servers
