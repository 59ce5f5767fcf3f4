#include <array>
#include <cstdlib>
#include <gtest/gtest.h>
#include <string>

#include "app/game_process_fixture.h"
#include "app/inner_servers.h"
#include "game/session/random_trouble_fixture.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;

/// Two friends play by themselves, with whole games against the same servers, while anything goes
/// wrong that can: connections end, messages are lost, late, refused or come twice, the players are
/// in other apps and try to leave, and their games are killed. They meet in ordinary duels, play
/// against bots, and challenge each other.
class RandomDuels {
 public:
  explicit RandomDuels(int seed) : _dice(seed) {}

  /// After some minutes of trouble, everything works again.
  void HaveTrouble(bool is_with_friend) {
    for (Player& player : _players) player.Game.Next().IsWithFriend = is_with_friend;
    for (const auto end = Now() + std::chrono::seconds(_dice.Roll(240)); Now() < end; GoOn()) {
      Player& player = _players[_dice.Roll(2)];
      // Friends need only a few messages to get to their duel.
      if (_dice.OneIn(is_with_friend ? 10 : 50)) CauseTrouble(player);
      if (_dice.OneIn(50)) EndTrouble();
      if (is_with_friend && _dice.OneIn(50)) player.Game.Next().FriendToAsk = player.Friend;
    }
    EndTrouble();
    for (Player& player : _players) {
      player.BackAt = Now();
      player.Game.Next().IsWithFriend = false;
    }
  }

  /// What the players see some seconds later isn't a wait that may never end: each reaches the end
  /// of another duel.
  void ExpectNobodyWaits() {
    Run(40s);
    for (Player& player : _players) {
      const FromGame& seen = player.Game.Seen();
      const bool is_lost = seen.IsConnectionLost || seen.Scene == "LoginScene";
      EXPECT_TRUE(!seen.Popup.empty() || !is_lost) << player.Id << " waits in " << seen.Scene;
      player.Duels = seen.Duels;
      player.LastNews = Now();
    }
    const auto has_played = [](const Player& player) {
      return player.Game.Seen().Duels != player.Duels;
    };
    while (!has_played(_players[0]) || !has_played(_players[1])) {
      GoOn();
      for (const Player& player : _players) {
        const FromGame& seen = player.Game.Seen();
        ASSERT_LT(Now() - player.LastNews, 50s) << "nothing happens any more for " << player.Id
                                                << " in " << seen.Scene << ", " << seen.Popup;
      }
    }
  }

 private:
  struct Player {
    int Id;
    int Friend;
    GameProcess Game;
    int Duels = 0;
    int News = 0;
    Engine::Seconds LastNews{0};
    Engine::Seconds BackAt{0};
  };

  Engine::Seconds Now() const { return _clock.RealTime(); }

  void GoOn() {
    for (Player& player : _players) {
      ToGame& next = player.Game.Next();
      next.IsInBackground = next.IsInBackground && Now() < player.BackAt;
      player.Game.BeginBeat();
    }
    for (Player& player : _players) {
      if (!player.Game.EndBeat()) throw std::runtime_error("A game has crashed");
      const int news = player.Game.Seen().News;
      if (std::exchange(player.News, news) != news) player.LastNews = Now();
    }
    _clock.Advance(Beat);
  }
  void Run(Engine::Seconds time) {
    for (const auto end = Now() + time; Now() < end;) GoOn();
  }

  void EndTrouble() {
    for (const char* words : {"heal 101", "heal 103", "accept"}) _backend.Steer(words);
  }

  void CauseTrouble(Player& player) {
    switch (_dice.Roll(16)) {
      case 0:
        _backend.Steer("refuse");
        _backend.Steer("cut " + std::to_string(player.Id));
        break;
      case 1:
        player.Game.Next().IsInBackground = true;
        player.BackAt = Now() + std::chrono::seconds(_dice.Pick({1, 5, 20, 40, 200}));
        break;
      case 2:
      case 3:
        player.Game.Next().WantsToLeave = true;
        break;
      case 4:
        player.Game.Kill();
        player.Game.Start();
        break;
      case 5:
        return player.Game.LoseRequest();
      default:
        _backend.Steer(Views::Game::RandomTrouble(_dice, player.Id));
    }
  }

  Core::Match3::Dice _dice;
  const Engine::TemporaryDataFolder _data_folder;
  Engine::SteppedClock _clock;
  InnerServers _servers{_clock, {.BotAfter = 3s}};
  Servers::Backend& _backend = _servers.Backend();
  const std::string _settings = _servers.Settings();
  std::array<Player, 2> _players{{{101, 103, {_backend, _clock, "mira", _settings}},
                                  {103, 101, {_backend, _clock, "noah", _settings}}}};
};

int Setting(const char* name, int usual) {
  const char* wanted = std::getenv(name);
  return wanted ? std::atoi(wanted) : usual;
}

/// `SEED=5 MATCHES=1000 build/release/app_test --gtest_filter=RandomDuels*` plays others.
TEST(RandomDuelsTest, NobodyWaitsForEver) {
  RandomDuels duels(Setting("SEED", 7));
  for (int i = Setting("MATCHES", 4); i > 0 && !testing::Test::HasFailure(); --i) {
    SCOPED_TRACE(i);
    duels.HaveTrouble(i % 10 == 1);
    duels.ExpectNobodyWaits();
  }
}

}  // namespace
}  // namespace Glintara
