/*
 * Plays whole matches in a test, between two clients that act at random and a backend in the same
 * process. WatchedMatch owns the loop, the stage, the backend and both clients. Its Frame steps
 * the loop and then the clients, and the other run methods repeat Frame until a time or a scene is
 * reached. ClientWithScreen replaces how a RandomClient opens scenes and acts, so that its moves
 * go through touches on a real screen. Both clients draw from one Dice, so the order of their
 * calls shapes the match of a seed.
 */
#pragma once

#include <string>
#include <string_view>

#include "core/signals/signal_bus.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/screens/popup_system.h"
#include "game/session/kept_pictures_fixture.h"
#include "game/session/random_client_fixture.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/challenge_system.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/friends_system.h"
#include "game/systems/game_end_state_system.h"
#include "testing/stepped_loop.h"

namespace Glintara::Views::Game {

/// A real client with a screen, which its player watches and touches.
class ClientWithScreen final : public RandomClient {
 public:
  // Stage and touches are kept as references and have to outlive the client.
  ClientWithScreen(Servers::Backend& backend, int player, Core::Match3::Dice& dice,
                   Engine::Stage& stage, Engine::Touches& touches)
      : RandomClient(backend, player, dice), _stage(stage), _touches(touches) {}
  // The screen hangs under the root of the stage and wouldn't go with the client. It is taken down
  // here, while the models and systems below still exist.
  ~ClientWithScreen() override {
    if (_screen) _screen->DestroyNow();
  }

  // Looks under _screen, so a game scene must have been opened before. The same goes for Screen,
  // Sees and Reads.
  void Tap(std::string_view path) { Testing::Tap(*_screen->Child(path)); }
  /// Swipes from one tile of the board to another, or taps it if both are the same.
  void Swipe(int from, int to) {
    // The whole swipe happens between two frames, as one touch with the number 0.
    _touches.Begin(0, PlaceOf(from));
    _touches.Move(0, PlaceOf(to));
    _touches.End(0, PlaceOf(to));
  }

  const Engine::Object& Screen() const { return *_screen; }
  bool Sees(std::string_view path) const { return _screen->Child(path)->IsShown(); }
  std::string Reads(std::string_view path) const {
    return _screen->Child(path)->Get<Engine::Text>()->GetText();
  }

 private:
  void OpenScene() override {
    // The old screen goes on each scene change, but only "GameScene" gets a new one.
    if (_screen) _screen->Destroy();
    if (Scene() == "GameScene") _screen = Engine::Template(Scene()).Make(_stage.Root());
  }

  void Act() override {
    // Gets past this line in one of five calls at most. Of those, 25 percent tap a booster, about
    // 2 percent tap "Skip", and the rest swipe if there is a move to pick.
    if (IsWatching() || !Chance().OneIn(5)) return;
    if (Chance().OneIn(4)) return Tap(Chance().Pick({"You/Attack", "You/ScoreBooster"}));
    if (Chance().OneIn(40)) return Tap("Skip");
    if (const auto move = PickMove()) Swipe(move->TargetTile, move->EndTile());
  }

  // The point to touch for a tile: column 2, row 3 gives 92 + 256 = 348 and 602 + 384 = 986. It
  // has to match where the scene's layout puts the board.
  static Engine::Vector2 PlaceOf(int tile) {
    const Core::Match3::Cell cell = Core::Match3::MatchGrid.CellOf(tile);
    return Engine::Vector2{92, 602} + Engine::Vector2{128.0f * static_cast<float>(cell.Column),
                                                      128.0f * static_cast<float>(cell.Row)};
  }

  Engine::Stage& _stage;
  Engine::Touches& _touches;
  Data::BoostersModel _boosters;
  Data::LeagueModel _league;
  Systems::FacebookConnectSystem _facebook_connect;
  Systems::GameEndStateSystem _game_end;
  Systems::FriendsSystem _friends{{}};
  Systems::ChallengeSystem _challenges;
  Engine::Ref<Engine::Object> _screen;
  // Declared last, so the handle is destroyed before the screen and the models.
  const Engine::Handle _scene_change =
      Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
          [this](const std::string& scene) { ChangeScene(scene); });
};

/// Two real clients and the real server, and Mira sees what happens. For each seed another match.
struct WatchedMatch {
  /// `games` is how many matches Mira has played before.
  explicit WatchedMatch(int seed, int games = 10) : dice(seed) {
    backend.Steer("set 101 games " + std::to_string(games));
    drawing.SetWatched(false);
    // The popups get their controller from the start scene, so this comes before the first frame.
    popups.Init(
        *stage.LoadScene("StartScene")->Child("Popups")->Get<Qtr::Popups::PopupsController>());
    RunUntil("LobbyScene");
  }

  /// Mira plays against a bot until her client opens this scene.
  void PlayBotUntil(const std::string& scene) {
    // Called outside the lobby, this searches for nothing and just runs the current match on.
    if (mira.Scene() == "LobbyScene") {
      mira.Search();
      backend.Steer("bot 101");
    }
    for (int frame = 0; mira.Scene() != scene; ++frame) {
      // 30,000 frames of 0.05 seconds are 25 minutes of match. A failed ASSERT_LT leaves only this
      // method, so the calling test goes on.
      ASSERT_LT(frame, 30'000);
      Frame();
    }
  }

  /// Both play against each other until their clients have opened this scene.
  void PlayUntil(const std::string& scene) {
    mira.Search();
    elodie.Search();
    RunUntil(scene);
  }

  void Run(Engine::Seconds time) {
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) Frame();
  }

  void Frame(Engine::Seconds time = Engine::Seconds(0.05)) {
    main.Frame(time);
    // Elodie goes before Mira in each frame. Swapping them would change the order of dice rolls,
    // and with it the match of each seed.
    elodie.Update();
    mira.Update();
  }

  /// Pictures are only kept while this is true.
  bool is_interesting = true;

  // The order of these members matters, as they are built from top to bottom and destroyed in
  // reverse. The loop, clock and random source come first because later members are given them.
  // The pictures come last because their condition reads mira.
  Testing::SteppedLoop main;
  Engine::Screen screen = Engine::Screen::InMemory(1080, 1920);
  Engine::LocalHaptics haptics;
  Data::UserConfigModel settings;
  Engine::Touches touches{main.loop};
  Engine::Tweens tweens{main.loop};
  Engine::Drawing drawing{main.loop, screen};

  Core::Match3::Dice dice;
  Servers::Backend backend{main.clock, main.random};
  RandomClient elodie{backend, 102, dice};
  // The current objects are Mira's.
  Qtr::Popups::PopupSystem popups;
  Engine::Stage stage{main.loop};
  ClientWithScreen mira{backend, 101, dice, stage, touches};
  KeptPictures pictures{main.loop, drawing, screen,
                        [this] { return is_interesting && mira.Scene() == "GameScene"; }};

 private:
  void RunUntil(const std::string& scene) {
    for (int frame = 0; frame < 30'000; ++frame) {
      Frame();
      // Both have to be in the scene in the same frame; passing through it one after the other
      // doesn't count.
      if (mira.Scene() == scene && elodie.Scene() == scene) return;
    }
    // Marks the test as failed but doesn't stop it.
    ADD_FAILURE() << "Somebody never comes to " << scene;
  }
};

}  // namespace Glintara::Views::Game
