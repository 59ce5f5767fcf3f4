/*
 * Disturbs a running game at random moments, and fails on any error that reaches the console.
 * Leave picks something to do, such as another scene, a popup or news from the servers, and Stay
 * lets some frames and taps pass before the next one. The listener adds the last thing done to its
 * report, which is the first clue to a failure. The tests apply this to one player's visit, to
 * changes of player, and to logging out with or without a connection.
 */
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <vector>

#include "app/auto_play.h"
#include "app/every_popup_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "app/veteran.h"
#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/touch/tap.h"
#include "framework/adapters/qis_authentication.h"
#include "game/duel/game_manager.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_controller.h"

namespace Glintara {
namespace {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;

/// A player with something on every screen, who never stays.
class LeavingTest : public testing::Test, protected ServedGame {
 protected:
  LeavingTest() {
    game.drawing.SetWatched(false);
    game.drawing.SetPreparing(true);
    FirstTimeConfig::CompleteAllForNext();
  }

  template <class Things>
  auto& Any(Things&& things) {
    // The things must not be empty. The upper end of the range is left out, so five things give an
    // index from 0 to 4.
    return things[static_cast<std::size_t>(random.Range(0, std::ssize(things)))];
  }

  void TapAnything() {
    const auto popup = PopupSystem::Current().CurrentPopup();
    // A popup takes the taps for itself; without one, the whole stage is open to them. If nothing
    // can be touched, the tap is left out.
    const auto found = Touchable(popup ? popup->Owner() : Stage::Current().Root());
    if (!found.empty()) Testing::Tap(*Any(found));
  }

  /// Whoever has found a rival can only go back to the lobby.
  void Enter(const std::string& scene) {
    const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
    const bool is_free = !scenes.IsTransitioning() && scenes.CurrentSceneName() != "GameScene" &&
                         scenes.CurrentSceneName() != "MatchMakeScene";
    auto& match = Data::GameManager::Current();
    // Both scenes need a session, which has to be set before the signal. It is left alone while
    // the player isn't free, so that a match under way keeps its own.
    if (is_free && scene == "GameScene") match.SetSessionAsTutorial();
    if (is_free && scene == "GameEndScene") match.SetSessionAsSinglePlay({}).DiscardErrors();
    SignalBus::Get<Config::ChangeSceneSignal>().Emit(is_free ? scene : "LobbyScene");
  }

  /// The server has news for the player, who then signs in anew.
  void BringNews() {
    const int episode = random.Range(0, 4);
    backend.Steer(Qorvel::Core::Format(
        "set 1000 coins 5000 trophies {0} episode {1} league 1 batteries {2} bonus_days 2 away 8",
        200 * episode, episode, random.Range(0, 500)));
    if (random.Unit() < 0.3) backend.Steer("league end");
    if (random.Unit() < 0.5) backend.Steer("send 1000 00 00 00 07 96 13 00 64 0d 10 01");  // a book
    if (random.Unit() < 0.5) backend.Steer("cut 1000");
  }

  /// Signs out at once, and lets somebody else play. Half of them are asked who they are.
  void ChangePlayer() {
    const auto gone = Qtr::Systems::Authentication::QisAuthentication::Current().Logout();
    // The old account has to be gone before the lines below prepare for the next player.
    WaitFor([&] { return gone.IsCompleted(); }, "the end of the account");
    FirstTimeConfig::CompleteAllForNext();
    const bool is_asked = random.Unit() < 0.5;
    // Decides whether the login waits for a button or goes on by itself, so it must be stored
    // before the signal leads there.
    Qorvel::Core::Util::Preferences().SetBool(Views::Login::LoginController::LoggedOutKey,
                                              is_asked);
    SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
    const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
    WaitFor([&] { return scenes.CurrentSceneName() == "LoginScene"; }, "the login");
    if (is_asked) {
      for (int i = 0; i < 20; ++i) Frame();  // people need time
      const char* const button = random.Unit() < 0.5 ? "Guest" : "Facebook";
      Testing::Tap(*Stage::Current().ActiveScene().Child(button));
    }
    WaitFor([&] { return scenes.CurrentSceneName() != "LoginScene"; }, "the end of the login");
  }

  /// What players see only once comes again.
  void Forget() {
    for (const char* key :
         {"TutorialKey", "FirstTimeLobbyKey", "FirstBookAnimationKey", "FirstStreakKey"}) {
      // Removed from both stores, so it doesn't matter which of them holds the key.
      game.store.DeleteKey(key);
      Data::PlayerPreferences::Current().DeleteKey(key);
    }
  }

  void Leave() {
    static const std::vector<std::string> scenes{"LobbyScene", "TutorialLobbyScene",
                                                 "MatchMakeScene", "GameScene", "GameEndScene"};
    static const std::vector<std::string> popups = PopupNames();
    // Of 20 numbers, 0 to 8 change the scene, 9 to 13 open a popup, 14 to 16 clear the popups, 17
    // forgets, and 18 and 19 bring news. Each branch sets last before it acts, so that an error
    // during the step is already reported under its name.
    const int what = random.Range(0, 20);
    if (what < 9) {
      Enter(last = Any(scenes));
    } else if (what < 14) {
      OpenPopup(last = Any(popups));
    } else if (what < 17) {
      last = "no popups";
      PopupSystem::Current().ClearAndDismiss();
    } else if (what < 18) {
      last = "a first visit";
      Forget();
    } else {
      last = "news";
      BringNews();
    }
  }

  void Stay(int frames) {
    for (; frames > 0; --frames) {
      // About one frame in 20 has a tap, so 40 frames bring about two.
      if (random.Unit() < 0.05) TapAnything();
      Frame();
    }
  }

  /// Another one with `--gtest_shuffle`.
  Random random{static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed())};
  Screen screen = Screen::InMemory(270, 480);
  Game game{main.loop, screen};
  std::string last;  // thing that was done
  // Declared after last, which it reads, and therefore destroyed before it. A failure is only
  // noted here, and the test runs on.
  const Handle listening = Console::Listen([this](const ConsoleMessage& message) {
    if (message.kind < MessageKind::Error) return;
    ADD_FAILURE() << "After " << last << ": " << message.text << '\n' << message.stack;
  });
};

TEST_F(LeavingTest, WhateverIsLeftAtAnyMomentGoesSilently) {
  const AutoPlay player(main.loop);
  Reach("LobbyScene");
  Reach("GameEndScene");
  for (int leave = 0; leave < 400; ++leave) {
    Leave();
    // Most stays are shorter than 40 frames, so the next step often comes in the middle of a
    // change. Every tenth may last up to 400, which gives things time to finish.
    Stay(random.Range(0, leave % 10 ? 40 : 400));
  }
}

TEST_F(LeavingTest, NobodyNeedsThePlayerWhoWasThereBefore) {
  Reach("LobbyScene");
  for (int change = 0; change < 10; ++change) {
    // With 0 leaves, the player changes straight after the login.
    for (int leaves = random.Range(0, 4); leaves > 0; --leaves) {
      Leave();
      Stay(random.Range(0, 100));
    }
    ChangePlayer();
  }
}

/// Half of them have just lost the connection, or it comes back.
TEST_F(LeavingTest, WhoeverLogsOutAtAnyMomentSignsInAgainAndPlays) {
  constexpr int Players = 20;
  const Handle first_login = BeginAsVeteran();
  for (int player = 0; player < Players; ++player) {
    SCOPED_TRACE(player);
    // Optional, so that the automatic player can be stopped before the settings open. Otherwise it
    // might tap there, too.
    std::optional<AutoPlay> playing(main.loop);
    Reach("GameScene");
    Network::GameService::Current().SendRequest(Network::Socket::Request::LeaveTableRequest());
    Reach("LobbyScene");
    playing.reset();

    OpenPopup("Popup - Settings");
    // Asks anew each time, since the current popup can change from frame to frame.
    const auto settings = [] { return PopupSystem::Current().CurrentPopup(); };
    WaitFor([&] { return settings() && settings()->IsVisible(); }, "the settings");
    if (player % 2 == 0) ASSERT_TRUE(backend.Steer("cut 1000"));
    // From 0 to 7 frames after the cut, so that the tap on LogOut meets different stages of the
    // lost connection.
    for (int frames = random.Range(0, 8); frames > 0; --frames) Frame();
    Testing::Tap(*settings()->Owner().Child("LogOut"));
    Reach("LoginScene");
    for (int frame = 0; frame < 20; ++frame) Frame();
    const Object* login = Stage::Current().ActiveScene().Child("Facebook");
    // After logging out, the login has to wait for the player's choice. A missing button means
    // that it has gone on to another scene.
    ASSERT_TRUE(login) << "led elsewhere";
    FirstTimeConfig::CompleteAllForNext();
    Testing::Tap(*login);
  }
}

}  // namespace
}  // namespace Glintara
