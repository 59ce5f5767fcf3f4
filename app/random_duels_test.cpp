#include <array>
#include <cstdlib>
#include <gtest/gtest.h>
#include <string>
#include <tuple>

#include "app/auto_play.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "game/session/random_client_fixture.h"
#include "game/session/random_trouble_fixture.h"
#include "game/shell/models/first_time_config.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

constexpr int Guest = 1000;
constexpr int Elodie = 102;

/// The whole game plays duels by itself, against Élodie and bots, while anything goes wrong that
/// can: connections end, messages are lost, late, refused or come twice, the players are in other
/// apps, and try to leave.
class RandomDuels : ServedGame {
 public:
  explicit RandomDuels(int seed) : _dice(seed) {
    _game.drawing.SetWatched(false);
    FirstTimeConfig::CompleteTutorial();
    Reach("LobbyScene");
  }

  /// After some minutes of trouble, everything works again.
  void HaveTrouble() {
    for (const auto end = Now() + std::chrono::seconds(_dice.Roll(240)); Now() < end; Frame()) {
      if (_dice.OneIn(200)) CauseTrouble(_dice.Pick({Guest, Elodie}));
      if (_dice.OneIn(200)) EndTrouble();
    }
    EndTrouble();
  }

  /// What the player sees some seconds later isn't a wait that may never end.
  void ExpectNobodyWaits() {
    Run(40s);
    const bool is_asked = bool{Qtr::Popups::PopupSystem::Current().CurrentPopup()};
    const bool is_lost = Scene() == "GameScene" && Sees("ConnectionLost");
    EXPECT_TRUE(is_asked || !is_lost);
    EXPECT_TRUE(is_asked || Scene() != "LoginScene");
    _last_news = Now();
    for (const int matches = _matches; _matches == matches; Frame()) {
      ASSERT_LT(Now() - _last_news, 50s) << "nothing happens any more in " << Scene();
    }
  }

 private:
  Engine::Seconds Now() const { return main.clock.RealTime(); }
  static const std::string& Scene() { return SceneLoadingSystem::Current().CurrentSceneName(); }
  bool Sees(std::string_view path) const {
    const auto* found = _game.stage.ActiveScene().Child(path);
    return found && found->IsShown();
  }
  void Tap(std::string_view path) const {
    if (Sees(path)) Engine::Tap(*_game.stage.ActiveScene().Child(path));
  }

  void Frame() override {
    ServedGame::Frame();
    _elodie.Update();
    const auto& match = Data::GameManager::Current().Data();
    const auto state = std::tuple(Scene(), match.CurrentTurn, match.IsTurnStarted, match.Scores);
    if (std::exchange(_state, state) != state) _last_news = Now();
    if (_scene == Scene()) return;
    _scene = Scene();
    _matches += _scene == "GameEndScene";
    if (_scene == "MatchMakeScene" && _dice.OneIn(2)) _elodie.Search();
    if (_scene == "GameEndScene" && _dice.OneIn(2)) _elodie.AskForRematch();
  }
  void Run(Engine::Seconds time) {
    for (const auto end = Now() + time; Now() < end;) Frame();
  }

  void EndTrouble() {
    for (const char* words : {"heal 1000", "heal 102", "accept"}) backend.Steer(words);
    _elodie.ComeBack();
  }

  void CauseTrouble(int player) {
    switch (_dice.Roll(14)) {
      case 0:
        backend.Steer("refuse");
        backend.Steer("cut " + std::to_string(player));
        break;
      case 1:
        return BeInAnotherApp(std::chrono::seconds(_dice.Pick({1, 5, 20, 40, 200})));
      case 2:
      case 3:
        Tap("MenuButton");
        Run(0.5s);
        return Tap("Menu/Leave");
      case 4:
        return _elodie.Leave();
      case 5:
        return _elodie.GoToBackground();
      default:
        backend.Steer(Views::Game::RandomTrouble(_dice, player));
    }
  }

  void BeInAnotherApp(std::chrono::seconds time) {
    _game.Pause();
    for (; time > 0s; time -= 1s) main.clock.Advance(1s);  // the servers go on
    _game.Resume();
  }

  Core::Match3::Dice _dice;
  Views::Game::RandomClient _elodie{backend, Elodie, _dice};
  // The current objects are those of the whole game.
  Engine::Screen _screen = Engine::Screen::InMemory(270, 480);
  Game _game{main.loop, _screen};
  AutoPlay _player{main.loop};
  std::string _scene;
  int _matches = 0;
  std::tuple<std::string, int, bool, std::array<int, 2>> _state;
  Engine::Seconds _last_news{0};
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
    duels.HaveTrouble();
    duels.ExpectNobodyWaits();
  }
}

}  // namespace
}  // namespace Glintara
