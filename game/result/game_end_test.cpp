#include <gtest/gtest.h>

#include "core/signals/signal_bus.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "game/session/random_client.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/systems/challenge_system.h"
#include "game/shell/systems/episode_increase_system.h"
#include "game/shell/systems/game_end_state_system.h"
#include "game/shell/systems/user_info_update_system.h"
#include "game/shell/systems/user_ui_system.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Core::Match3::Dice;

/// A player whose moves are anybody's, and who sees what they have brought.
class ClientWithResult final : public RandomClient {
 public:
  ClientWithResult(Servers::Backend& backend, int player, Dice& dice, Stage& stage,
                   Touches& touches)
      : RandomClient(backend, player, dice), _stage(stage), _touches(touches) {
    _episodes.SetEpisodes({{}, {}, {.TrophyUpper = 1000}});
  }
  ~ClientWithResult() override {
    if (_screen) _screen->DestroyNow();
  }

  void Tap(std::string_view path) {
    constexpr Vector2 Size{1080, 1920};
    Vector2 place = Camera::MainView().ToPixels(Size) * _screen->Child(path)->Position();
    place.y = Size.y - place.y;  // as touches count
    _touches.Begin(0, place);
    _touches.End(0, place);
  }

  bool Sees(std::string_view path) const { return _screen->Child(path)->IsShown(); }
  std::string Reads(std::string_view path) const {
    return _screen->Child(path)->Get<Text>()->GetText();
  }
  const Systems::GameEndStateSystem& GameEnd() const { return _game_end; }

 private:
  void OpenScene() override {
    if (_screen) _screen->Destroy();
    RandomClient::OpenScene();
    if (Scene() == "GameEndScene") _screen = Template(Scene()).Make(_stage.Root());
  }

  Stage& _stage;
  Touches& _touches;
  Data::BoostersModel _boosters;
  Data::EpisodesModel _episodes;
  Data::StreakModel _streak;
  Data::LeagueModel _league;
  Systems::ChallengeSystem _challenges;
  Systems::UserInfoUpdateSystem _user_info;
  Systems::GameEndStateSystem _game_end;
  Systems::EpisodeIncreaseSystem _episode_increase;
  Systems::UserUISystem _user_ui;
  Ref<Object> _screen;
  const Handle _scene_change =
      Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
          [this](const std::string& scene) { ChangeScene(scene); });
};

/// For each seed another match.
class GameEndTest : public testing::TestWithParam<int> {
 protected:
  GameEndTest() {
    drawing.SetWatched(false);
    RunUntil("LobbyScene");
    Systems::UserUISystem::Current().Initialize();
    mira.Search();
    elodie.Search();
    RunUntil("GameEndScene");
    main.Frame();
  }

  void RunUntil(const std::string& scene) {
    for (int frame = 0; frame < 30'000; ++frame) {
      main.Frame(0.05s);
      elodie.Update();
      mira.Update();
      if (mira.Scene() == scene && elodie.Scene() == scene) return;
    }
    FAIL() << "Nobody comes to " << scene;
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
  ClientWithResult mira{backend, 101, dice, stage, touches};
};

TEST_P(GameEndTest, ShowsWhatTheServerHasCounted) {
  const bool has_won = mira.Match().HasWon();
  EXPECT_EQ(mira.Sees("Won"), has_won);
  EXPECT_EQ(mira.Sees("Lost"), !has_won);
  const std::string trophies = mira.Reads(has_won ? "Won/Trophies/Amount" : "Lost/Trophies/Amount");
  EXPECT_EQ(std::stoi(trophies), mira.GameEnd().TrophyDiff());
  // Who has reached another episode goes to the lobby.
  EXPECT_EQ(mira.Sees("Rematch/Button"), !Data::EpisodesModel::Current().IsEpisodeIncreased());
  main.Run(3s);
  EXPECT_EQ(mira.Reads("Header/Trophies/Count"),
            std::to_string(Data::UserDataModel::Current().Trophy()));
}

INSTANTIATE_TEST_SUITE_P(Seeds, GameEndTest, testing::Range(1, 5));

class RematchTest : public GameEndTest {};

TEST_P(RematchTest, IsPlayedAtTheSameTable) {
  mira.Tap("Rematch/Button");
  main.Run(0.1s);
  elodie.AskForRematch();
  RunUntil("GameScene");
  EXPECT_FALSE(mira.Match().IsGameOver());

  RunUntil("GameEndScene");
  main.Frame();
  mira.Tap("Exit");
  main.Run(0.1s);
  mira.Update();
  EXPECT_EQ(mira.Scene(), "LobbyScene");
  // The table is free, and both can sit down at another one.
  mira.Search();
  elodie.Search();
  RunUntil("GameScene");
}

INSTANTIATE_TEST_SUITE_P(Seed, RematchTest, testing::Values(1));

}  // namespace
}  // namespace Glintara::Views::Game
