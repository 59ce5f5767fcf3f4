#include "game/session/game_controller.h"

#include <gtest/gtest.h>

#include "core/signals/signal_bus.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "game/session/random_client.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/systems/facebook_connect_system.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::Dice;
using Core::Match3::MatchGrid;

/// A player who sees the match and touches the screen.
class ClientWithScreen final : public RandomClient {
 public:
  ClientWithScreen(Servers::Backend& backend, int player, Dice& dice, Stage& stage,
                   Touches& touches)
      : RandomClient(backend, player, dice), _stage(stage), _touches(touches) {}
  ~ClientWithScreen() override {
    if (_screen) _screen->DestroyNow();
  }

  void Tap(Vector2 place) {
    _touches.Begin(0, place);
    _touches.End(0, place);
  }

 private:
  void OpenScene() override {
    if (_screen) _screen->Destroy();
    if (Scene() == "GameScene") _screen = Template(Scene()).Make(_stage.Root());
  }

  void Act() override {
    if (!Chance().OneIn(5)) return;
    constexpr Vector2 AttackButton{190, 180};
    constexpr Vector2 ScoreButton{540, 180};
    constexpr Vector2 SkipButton{914, 404};
    if (Chance().OneIn(4)) return Tap(Chance().Pick({AttackButton, ScoreButton}));
    if (Chance().OneIn(40)) return Tap(SkipButton);
    const auto move = PickMove();
    if (!move) return;
    const Core::Match3::Cell way{move->MoveDirectionAtColumn, move->MoveDirectionAtRow};
    const Core::Match3::Cell start = MatchGrid.CellOf(move->TargetTile);
    _touches.Begin(0, PlaceOf(start));
    _touches.Move(0, PlaceOf(start + way));
    _touches.End(0, PlaceOf(start + way));
  }

  static Vector2 PlaceOf(Core::Match3::Cell cell) {
    return Vector2{92, 602} +
           Vector2{128.0f * static_cast<float>(cell.Column), 128.0f * static_cast<float>(cell.Row)};
  }

  Stage& _stage;
  Touches& _touches;
  Systems::FacebookConnectSystem _facebook_connect;
  Ref<Object> _screen;
  const Handle _scene_change =
      Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
          [this](const std::string& scene) { ChangeScene(scene); });
};

/// For each seed another match.
class GameControllerTest : public testing::TestWithParam<int> {
 protected:
  GameControllerTest() { drawing.SetWatched(false); }

  bool RunUntil(const std::string& scene) {
    for (int frame = 0; frame < 30'000; ++frame) {
      main.Frame(0.05s);
      elodie.Update();
      mira.Update();
      if (mira.Scene() == scene && elodie.Scene() == scene) return true;
    }
    return false;
  }

  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(1080, 1920);
  LocalHaptics haptics;
  Data::UserConfigModel settings;
  Touches touches{main.loop};
  Tweens tweens{main.loop};
  Drawing drawing{main.loop, screen};

  Dice dice{GetParam()};
  Servers::Backend backend{main.clock, main.random};
  RandomClient elodie{backend, 102, dice};
  // What is current is Mira's.
  Stage stage{main.loop};
  ClientWithScreen mira{backend, 101, dice, stage, touches};
};

TEST_P(GameControllerTest, WhoSeesAMatchHasTheSameOneAsTheRival) {
  ASSERT_TRUE(RunUntil("LobbyScene"));
  mira.Search();
  elodie.Search();
  ASSERT_TRUE(RunUntil("GameEndScene"));
  const Data::GameManager& seen = mira.Match();
  const Data::GameManager& other = elodie.Match();
  EXPECT_EQ(seen.CurrentLevel().Board.ToString(), other.CurrentLevel().Board.ToString());
  EXPECT_EQ(seen.Data().Scores, other.Data().Scores);
  EXPECT_NE(seen.HasWon(), other.HasWon());
  // Nothing had to be loaded anew: lobby, match, end.
  EXPECT_EQ(mira.Scenes(), 3);
  EXPECT_EQ(elodie.Scenes(), 3);
}

INSTANTIATE_TEST_SUITE_P(Seeds, GameControllerTest, testing::Range(1, 5));

}  // namespace
}  // namespace Glintara::Views::Game
