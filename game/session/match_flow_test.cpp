#include "game/session/match_flow.h"

#include <cstdlib>
#include <gtest/gtest.h>

#include "game/session/random_client.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace std::chrono_literals;
using Core::Match3::Dice;

constexpr int Mira = 101;
constexpr int Elodie = 102;

/// Two real clients and the real server. A seed always gives the same match.
class WholeMatch {
 public:
  explicit WholeMatch(int seed) : _dice(seed) {
    for (const char* player : {"101", "102"}) {
      _backend.Steer(std::string("set ") + player +
                     " booster-3 1 booster-9 1 booster-12 1 booster-13 1 booster-14 1 booster-16 1"
                     " booster-23 1");
    }
    while (_mira.Scene() != "LobbyScene" || _elodie.Scene() != "LobbyScene") Step();
    _mira.Search();
    _elodie.Search();
  }

  void Play() {
    for (int step = 0; step < 20'000; ++step) {
      Step();
      if (_mira.Scene() == "GameEndScene" && _elodie.Scene() == "GameEndScene") return;
    }
    FAIL() << "The match waits for ever";
  }

  void ExpectTheSameForBoth() {
    const auto& one = _mira.Match();
    const auto& other = _elodie.Match();
    EXPECT_EQ(one.CurrentLevel().Board.ToString(), other.CurrentLevel().Board.ToString());
    EXPECT_EQ(one.Data().Scores, other.Data().Scores);
    EXPECT_EQ(one.Data().CurrentTurn, other.Data().CurrentTurn);
    EXPECT_NE(one.HasWon(), other.HasWon());
    EXPECT_EQ(one.HasWon(), _backend.Shared().players.Get(Mira).Trophies > 45);
  }

  RandomClient& MiraClient() { return _mira; }
  RandomClient& ElodieClient() { return _elodie; }
  Servers::Backend& Backend() { return _backend; }

 private:
  void Step() {
    _main.Frame(0.1s);
    _mira.Update();
    _elodie.Update();
  }

  Testing::SteppedLoop _main;
  Dice _dice;
  Servers::Backend _backend{_main.clock, _main.random};
  RandomClient _mira{_backend, Mira, _dice};
  RandomClient _elodie{_backend, Elodie, _dice};
};

/// `MATCHES=1000 build/release/game_session_test` plays more of them.
int MatchCount() {
  const char* wanted = std::getenv("MATCHES");
  return wanted ? std::atoi(wanted) : 20;
}

TEST(MatchFlowTest, BothPlayersSeeTheSameMatch) {
  for (int seed = 1; seed <= MatchCount(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    WholeMatch match(seed);
    match.Play();
    match.ExpectTheSameForBoth();
    // Nothing had to be loaded anew: lobby, match, end.
    EXPECT_EQ(match.MiraClient().Scenes(), 3);
    EXPECT_EQ(match.ElodieClient().Scenes(), 3);
    if (testing::Test::HasFailure()) return;
  }
}

}  // namespace
}  // namespace Glintara::Views::Game
