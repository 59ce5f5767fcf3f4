/*
 * Plays whole matches in one process, with simulated clients and a backend on a stepped clock, and
 * compares what the players end up with. Time passes only in `RunUntil`: each step runs a frame of
 * the loop, then one of each client, then `_each_step`, through which liars and faults get in. The
 * constructor brings everybody through the lobby into the match, so a test starts with its players
 * at the table. Loop, dice and backend are shared by all clients, so one more roll anywhere
 * changes everything that a seed plays after it.
 */
#include "game/session/match_flow.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <initializer_list>
#include <map>
#include <memory>
#include <ranges>
#include <string>

#include "game/session/random_client_fixture.h"
#include "game/session/random_trouble_fixture.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace std::chrono_literals;
using Core::Match3::Dice;

// The commands in the tests spell these numbers out, as in "delay 101 3000", so they have to
// change together.
constexpr int Mira = 101;
constexpr int Elodie = 102;

/// Real clients and the real server. A player who comes alone gets a bot. A seed always gives the
/// same match.
class WholeMatch {
 public:
  explicit WholeMatch(int seed, std::initializer_list<int> players = {Mira, Elodie}, int games = 10)
      : _dice(seed) {
    for (const int id : players) {
      // Has to come before `Start`, because a client begins to connect in its constructor.
      _backend.Steer("set " + std::to_string(id) +
                     " booster-3 1 booster-9 1 booster-12 1 booster-13 1 booster-14 1 booster-16 1"
                     " booster-23 1 games " +
                     std::to_string(games));
      Start(id);
    }
    RunUntil([](const RandomClient& client) { return client.Scene() == "LobbyScene"; });
    for (const auto& [id, client] : _clients) client->Search();
    RunUntil([](const RandomClient& client) { return client.Scene() == "GameScene"; });
  }

  // Ends when no client is in the match. Any other scene counts: the result, the lobby, and the
  // empty name with which a new client begins.
  void Play() {
    RunUntil([](const RandomClient& client) { return client.Scene() != "GameScene"; });
  }

  void Run(Engine::Seconds time) {
    const auto end = _main.clock.RealTime() + time;
    RunUntil([&](const RandomClient&) { return _main.clock.RealTime() >= end; });
  }

  /// Connections end, answers are late, missing or come twice, players lie, give up or leave the
  /// game for minutes, and programs are killed. It ends in the middle of the match, or after it.
  void PlayWithFaults() {
    _each_step = [this] { CauseTrouble(_dice.Pick({Mira, Elodie})); };
    const auto end = _main.clock.RealTime() + std::chrono::seconds(_dice.Roll(600));
    RunUntil([&](const RandomClient& client) {
      return client.Scene() != "GameScene" || _main.clock.RealTime() >= end;
    });
    // The step would otherwise go on causing trouble in `ExpectNobodyWaits`, which needs a quiet
    // network.
    _each_step = {};
    for (const auto& [id, client] : _clients) EndTrouble(id);
  }

  /// Some seconds after the last trouble, each player sees a match that goes on, or its end.
  void ExpectNobodyWaits() {
    Run(40s);
    for (const auto& [id, client] : _clients) EXPECT_FALSE(client->IsConnectionLost()) << id;
    const auto now = _main.clock.RealTime();
    Play();
    // Far stricter than `RunUntil`, which gives up only after 50 minutes.
    EXPECT_LT(_main.clock.RealTime() - now, 12min);
  }

  /// Whatever has happened before, all players can begin another match.
  void BeginAnother() {
    // Waits for the login and not for a scene, since the players can be in the lobby or still at
    // the result. `Search` sends its request from either.
    RunUntil([](const RandomClient& client) { return client.IsLoggedIn(); });
    for (const auto& [id, client] : _clients) client->Search();
    RunUntil([](const RandomClient& client) { return client.Scene() == "GameScene"; });
  }

  void PlayWithLiar(int id) {
    _each_step = [this, id] {
      // With ten steps a second, that is a try about every 10 s. Nothing is sent when the swipe
      // moves nothing or the match is over.
      if (_dice.OneIn(100)) Client(id).Lie();
    };
    Play();
  }

  void ExpectTheSameForBoth() {
    EXPECT_EQ(Client(Mira).Boards(), Client(Elodie).Boards());
    const auto& one = Client(Mira).Match();
    const auto& other = Client(Elodie).Match();
    EXPECT_EQ(one.Board().ToString(), other.Board().ToString());
    EXPECT_EQ(one.Data().Scores, other.Data().Scores);
    EXPECT_EQ(one.Data().CurrentTurn, other.Data().CurrentTurn);
  }

  /// All players who have seen the end agree on the winner.
  void ExpectTheSameWinner() {
    // The server's count decides, not what a client believes. If Mira has won, her client must say
    // true and Elodie's false; if not, the other way round. Clients that haven't reached the
    // result are passed over.
    const bool has_mira_won = _backend.Shared().players.Get(Mira).Trophies > 45;
    for (const auto& [id, client] : _clients) {
      if (client->HasWon()) EXPECT_EQ(*client->HasWon(), has_mira_won == (id == Mira));
    }
  }

  /// Sends commands to the servers, see backend/README.md.
  void Steer(const std::string& words) { EXPECT_TRUE(_backend.Steer(words)); }

  RandomClient& Client(int id) { return *_clients.at(id); }

 private:
  void Start(int id) {
    // The old client has to be gone before the new one connects for the same player. The
    // assignment alone would destroy it only after the new one is built. References that `Client`
    // gave out before end here, too.
    _clients[id].reset();
    _clients[id] = std::make_unique<RandomClient>(_backend, id, _dice);
  }

  // The condition must hold for all clients in the same frame, and is first checked after a frame,
  // so at least one runs. 30,000 frames of 0.1 s are 50 minutes. After that the test fails, but
  // `FAIL` only leaves this method: the caller goes on, which is why the long tests look at
  // `HasFailure`.
  void RunUntil(const std::function<bool(const RandomClient&)>& is_done) {
    for (int step = 0; step < 30'000; ++step) {
      _main.Frame(0.1s);
      for (const auto& [id, client] : _clients) client->Update();
      if (_each_step) _each_step();
      const auto is_done_for = [&](const auto& entry) { return is_done(*entry.second); };
      if (std::ranges::all_of(_clients, is_done_for)) return;
    }
    std::string scenes;
    for (const auto& [id, client] : _clients) scenes += " " + client->Scene();
    FAIL() << "Somebody waits for ever:" << scenes;
  }

  void EndTrouble(int id) {
    // Heals first, so that the request for the state of the match, which `ComeBack` sends, finds a
    // working connection. Players who weren't in the background don't ask.
    _backend.Steer("heal " + std::to_string(id));
    if (_back_at.erase(id) > 0) Client(id).ComeBack();
  }

  void CauseTrouble(int id) {
    const std::string player = " " + std::to_string(id);
    if (!_clients.contains(id)) return;
    // Stands before the roll that heals, or the connection could return while the player is still
    // away. When the time is over, the player comes back and can meet new trouble in the same
    // step.
    if (_back_at.contains(id)) {
      if (_main.clock.RealTime() < _back_at[id]) return;
      EndTrouble(id);
    }
    if (_dice.OneIn(25)) _backend.Steer("heal" + player);
    // One step in 150 goes wrong, so in a match of two there is new trouble about every 15 s. With
    // a bot it is half as often, because the steps that pick the missing player do nothing.
    if (!_dice.OneIn(150)) return;
    switch (_dice.Roll(12)) {
      case 0:
        return Start(id);
      case 1:
        return Client(id).Lie();
      case 2:
        _back_at[id] = _main.clock.RealTime() + _dice.Pick({5s, 15s, 40s, 300s});
        // `GoToBackground` only stops the client's own frames. What listens to the server runs
        // with the loop and would still react, so the connection has to fall silent as well.
        _backend.Steer("mute" + player);
        _backend.Steer("deaf" + player);
        return Client(id).GoToBackground();
      case 3:
        if (_dice.OneIn(5)) Client(id).Leave();
        return;
      default:
        _backend.Steer(RandomTrouble(_dice, id));
    }
  }

  // The order counts. The backend is built from the loop's clock and random numbers, and the
  // clients hold references to the backend and the dice, so they must be destroyed first.
  Testing::SteppedLoop _main;
  Dice _dice;
  Servers::Backend _backend{_main.clock, _main.random};
  std::map<int, std::unique_ptr<RandomClient>> _clients;
  std::map<int, Engine::Seconds> _back_at;  // when each player in the background comes back
  std::function<void()> _each_step;
};

// A text that isn't a number counts as 0, and `MATCHES=0` leaves the loops over the seeds with
// nothing to play.
int Setting(const char* name, int usual) {
  const char* wanted = std::getenv(name);
  return wanted ? std::atoi(wanted) : usual;
}

/// `MATCHES=1000 build/release/game_session_test` plays more of them, `SEED=66 MATCHES=1` only that
/// one.
auto Seeds() {
  const int first = Setting("SEED", 1);
  return std::views::iota(first, first + Setting("MATCHES", 8));
}

TEST(MatchFlowTest, BothPlayersSeeTheSameMatch) {
  for (const int seed : Seeds()) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    WholeMatch match(seed);
    match.Play();
    match.ExpectTheSameForBoth();
    match.ExpectTheSameWinner();
    // The client has opened three scenes: lobby, match and result. None had to be loaded anew.
    EXPECT_EQ(match.Client(Mira).Scenes(), 3);
    EXPECT_EQ(match.Client(Elodie).Scenes(), 3);
    // Stops at the first seed that fails, which the trace above names, so that it can be played
    // alone.
    if (HasFailure()) return;
  }
}

/// The player's client sends the bot's moves, too. The bot plays weaker against new players.
TEST(MatchFlowTest, ABotPlaysToTheEnd) {
  for (const int games : {0, 1, 2, 3}) {
    SCOPED_TRACE("after " + std::to_string(games) + " matches");
    WholeMatch match(games, {Mira}, games);
    match.Play();
    match.ExpectTheSameWinner();
    EXPECT_EQ(match.Client(Mira).Scenes(), 3);
  }
}

TEST(MatchFlowTest, BothSeeTheFirstTurnAtOnce) {
  WholeMatch match(1);
  // `RandomClient` takes 1 s to open the screen and 1.5 s for an announcement. That leaves half a
  // second for the messages.
  match.Run(3s);  // the screens open, and the turn is announced
  for (const int player : {Mira, Elodie}) {
    EXPECT_TRUE(match.Client(player).Match().Data().IsTurnStarted) << player;
  }
}

TEST(MatchFlowTest, WhoLeavesHasLost) {
  WholeMatch match(1);
  match.Client(Mira).Leave();
  match.Play();
  EXPECT_EQ(match.Client(Mira).Scene(), "GameEndScene");
  EXPECT_EQ(match.Client(Elodie).Scene(), "GameEndScene");
  EXPECT_TRUE(match.Client(Elodie).Match().HasWon());
  match.ExpectTheSameWinner();
}

// Waits until Elodie has seen one play more than Mira, and lets Mira leave at that moment. Elodie
// then stops moving, so that nothing but the waiting play can make a difference between the
// scores.
TEST(MatchFlowTest, WhoGivesUpStillHasThePointsForMovesThatWaitToBeSeen) {
  for (const int seed : {1, 2, 3, 4}) {
    WholeMatch match(seed);
    RandomClient& mira = match.Client(Mira);
    RandomClient& elodie = match.Client(Elodie);
    while (elodie.Boards().size() <= mira.Boards().size()) match.Run(0.1s);
    elodie.SetWatching(true);
    mira.Leave();
    match.Play();
    EXPECT_EQ(mira.Match().Data().Scores, elodie.Match().Data().Scores);
  }
}

TEST(MatchFlowTest, AMoveThatCrossesTheRivalsDepartureCountsForNobody) {
  WholeMatch match(1);
  RandomClient& mira = match.Client(Mira);
  match.Run(3s);
  match.Steer("delay 101 3000");
  match.Client(Elodie).Leave();
  match.Play();
  // Without a move of hers, equal scores would prove nothing.
  EXPECT_FALSE(mira.Boards().empty()) << "she has made no move";
  EXPECT_EQ(mira.Match().Data().Scores, match.Client(Elodie).Match().Data().Scores);
}

/// The match ends while the second player's request to leave is on its way. The server refuses it.
TEST(MatchFlowTest, WhoLeavesTooLateHasWon) {
  WholeMatch match(1);
  match.Client(Mira).Leave();
  match.Client(Elodie).Leave();
  match.Play();
  EXPECT_EQ(match.Client(Elodie).Scene(), "GameEndScene");
  EXPECT_TRUE(match.Client(Elodie).Match().HasWon());
}

TEST(MatchFlowTest, AMatchEndsOnce) {
  WholeMatch match(1);
  const auto games = match.Client(Mira).User().GameCount();
  match.Steer("repeat 101 9");
  match.Client(Elodie).Leave();
  match.Play();
  EXPECT_EQ(match.Client(Mira).User().GameCount(), games + 1);
}

TEST(MatchFlowTest, WhoMissesTheEndLooksForIt) {
  WholeMatch match(1);
  match.Steer("mute 102");
  match.Client(Mira).Leave();
  match.Run(1s);
  match.Steer("heal 102");
  match.Run(42s);  // the turn's time, and some seconds
  EXPECT_EQ(match.Client(Elodie).Scene(), "LobbyScene");
}

TEST(MatchFlowTest, WhoMissesTheEndInAnAttackTurnCanTapAsOftenAsTheyLike) {
  WholeMatch match(1);
  RandomClient& mira = match.Client(Mira);
  while (!mira.Match().IsMyTurn() || !mira.Match().Data().IsAttackTurnStarted) match.Run(0.1s);
  // Keeps her from moving by herself, so the attacks below are the only ones.
  mira.SetWatching(true);
  match.Steer("mute 101");
  match.Client(Elodie).Leave();
  match.Run(1s);
  match.Steer("heal 101");
  for (int second = 0; second < 30 && mira.Scene() == "GameScene"; ++second) {
    mira.Attack();
    mira.Update();  // in the same frame
    match.Run(1s);
  }
  EXPECT_EQ(mira.Scene(), "LobbyScene");
}

TEST(MatchFlowTest, ABotWhoseMoveIsLostPlaysOnAfterSomeSeconds) {
  WholeMatch match(1, {Mira});
  RandomClient& mira = match.Client(Mira);
  while (mira.Match().IsMyTurn() || !mira.Match().Data().IsTurnStarted) match.Run(0.1s);
  const std::size_t boards = mira.Boards().size();
  match.Steer("lose 101 6");
  match.Run(20s);
  EXPECT_EQ(mira.Scenes(), 3) << "the match was loaded anew";
  EXPECT_GT(mira.Boards().size(), boards);
}

/// The new connection leads to a match of its own, which has to hear all that happens from then on.
TEST(MatchFlowTest, AMatchThatOpensWithoutAConnectionDoesNothing) {
  WholeMatch match(1);
  RandomClient& mira = match.Client(Mira);
  match.Steer("cut 101");
  match.Run(0.1s);
  // This only notes the scene. `Update` opens it without a frame of the loop in between, so the
  // match starts before a new connection can be there.
  mira.ChangeScene("GameScene");
  mira.Update();
  EXPECT_TRUE(mira.IsConnectionLost());
  match.ExpectNobodyWaits();
}

TEST(MatchFlowTest, WhoIsRefusedToLeaveGoesToTheLobby) {
  WholeMatch match(1);
  match.Steer("answer 101 12 9999");
  match.Client(Mira).Leave();
  match.Play();
  EXPECT_EQ(match.Client(Mira).Scene(), "LobbyScene");
}

TEST(MatchFlowTest, WhoLeavesWhileTheMatchIsLoadedAnewIsOut) {
  WholeMatch match(1);
  match.Steer("delay 101 1500");
  // She hasn't been away, so this only asks for the state of the match. On the delayed connection
  // the answer is still under way when she leaves.
  match.Client(Mira).ComeBack();
  match.Client(Mira).Leave();
  match.Play();
  EXPECT_EQ(match.Client(Elodie).Scene(), "GameEndScene");
  EXPECT_EQ(match.Client(Mira).Scene(), "GameEndScene");
}

TEST(MatchFlowTest, WhoLiesHarmsNobodyElse) {
  for (const int seed : Seeds()) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    WholeMatch match(seed);
    match.PlayWithLiar(Mira);
    match.ExpectTheSameWinner();
    EXPECT_GT(match.Client(Mira).Scenes(), 3);
    EXPECT_EQ(match.Client(Elodie).Scenes(), 3);
    if (HasFailure()) return;
  }
}

TEST(MatchFlowTest, EveryMatchEndsWhateverHappensOnTheWay) {
  for (const int seed : Seeds()) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    // Both branches build the match in place, without a move. The clients refer to its backend and
    // dice, so it must not change its address. Of the usual seeds 1 to 8, the matches 4 and 8 are
    // against a bot.
    WholeMatch match = seed % 4 == 0 ? WholeMatch(seed, {Mira}) : WholeMatch(seed);
    match.PlayWithFaults();
    // The faults can stop in the middle of the match. This plays it to its end, without which
    // there is no winner to compare and no other match to begin.
    match.ExpectNobodyWaits();
    match.ExpectTheSameWinner();
    match.BeginAnother();
    if (HasFailure()) return;
  }
}

// The counts outlive the objects that add them, but only for one match: merely asking about match
// 8 drops those of match 7. So the order of the checks matters, and the last one finds 0 where the
// first found 1.
TEST(MatchActions, AreForgottenWithTheirMatch) {
  const Testing::SteppedLoop main;
  using enum MatchSide;
  using enum MatchAction;
  MatchActions(7).Add(Bot, PowerUpTap);
  EXPECT_EQ(MatchActions(7).Count(Bot, PowerUpTap), 1);
  EXPECT_EQ(MatchActions(8).Count(Bot, PowerUpTap), 0);
  EXPECT_EQ(MatchActions(7).Count(Bot, PowerUpTap), 0);
}

}  // namespace
}  // namespace Glintara::Views::Game
