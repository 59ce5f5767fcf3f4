/*
 * Plays the whole game frame by frame against a served backend and checks how a player gets from
 * the first start into a match. Each test makes a Launch on the fixture's loop and moves it on
 * with PlayUpTo, where an AutoPlay does the tapping, or with Reach, taps and signals of its own.
 * The first test then reads the requests the backend has kept: Told and Logged turn them into
 * lists, which are compared with what the launches should have said.
 */
#include <gmock/gmock.h>
#include <set>
#include <string>
#include <vector>

#include "app/auto_play.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/json/json.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/session/single_play_setup.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/match_signals.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;
using Data::GameManager;
using Qorvel::Core::JsonUtil::JsonObject;
namespace Json = Qorvel::Core::JsonUtil::Json;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

/// The whole game, which plays by itself.
class FirstMatchTest : public testing::Test, protected ServedGame {
 protected:
  struct Launch {
    // Made before the game, which is given it, and destroyed after it.
    Engine::Screen screen = Engine::Screen::InMemory(1080, 1920);
    Game game;

    explicit Launch(Engine::FrameLoop& loop, const std::string& scene = "LoginScene")
        : game(loop, screen, scene) {
      game.drawing.SetWatched(false);
    }
  };

  /// Plays until the player leaves this scene.
  void PlayUpTo(const std::string& scene) {
    // Plays as long as this function runs, so the test can tap for itself afterwards.
    const AutoPlay player(main.loop);
    Reach(scene);
    const auto& scenes = SceneLoadingSystem::Current();
    // The start of a transition is enough, so the next scene needn't be loaded when this returns.
    // The name is compared too, for a change that is already over when the condition is looked at.
    WaitFor([&] { return scenes.IsTransitioning() || scenes.CurrentSceneName() != scene; },
            "the end of " + scene);
  }

  /// What this launch has told telemetry, without the description of player and device and what
  /// comes every few minutes.
  std::vector<JsonObject> Told(int launch) const {
    // The backend holds the requests of all launches together, so events are gathered first and
    // filtered at the end. Filtering while reading would lose those that come before the one that
    // gives the id of the launch.
    std::vector<JsonObject> events;
    std::string launch_id;
    std::set<std::string> known;  // the next launch repeats unfinished requests
    for (const std::string& body : backend.Requests("/track/events")) {
      const auto request = Json::Deserialize(body);
      for (const auto& batch : request.As<JsonObject>()->GetList<JsonObject>("batches")) {
        for (const auto& event : batch.GetList<JsonObject>("records")) {
          // A record is known by its batch and its place in it: records 0 and 1 of batch "a" are
          // "a/0" and "a/1", and are skipped when the batch is sent again.
          const std::string id = batch.GetString("batchUuid") + '/' + event.GetString("index");
          if (!known.insert(id).second) continue;
          events.push_back(event);
          // The value of this counter is the number of the launch. For Told(2), the event with
          // value 2 gives the appLoadId by which the others are picked.
          if (event.GetString("counter") == "cold_app_load_counter" &&
              event.GetInt("value") == launch) {
            launch_id = event.GetString("appLoadId");
          }
        }
      }
    }
    const std::set<std::string> others{"ping", "inAppPurchase", "csharp",
                                       "sku",  "notification",  "device_name"};
    // The order of arrival is kept, since the test compares it. Besides counts, the mapping of
    // player to device may pass; NamesOf turns it into a lone space.
    std::erase_if(events, [&](const JsonObject& event) {
      return event.GetString("appLoadId") != launch_id ||
             others.contains(event.GetString("counter")) ||
             event.GetString("kingdom").starts_with("fps") ||
             (event.GetString("qtrackEvent") != "count" &&
              event.GetString("attribute") != "snuid_device_mapping");
    });
    return events;
  }

  /// "game_start classic:easy": counter and kingdom. Only the counter for "round_end", whose
  /// kingdom has numbers.
  static std::vector<std::string> NamesOf(const std::vector<JsonObject>& events) {
    std::vector<std::string> names;
    for (const JsonObject& event : events) {
      // The reference stays valid while it's used, as nothing is added to the list before the next
      // round.
      std::string& name = names.emplace_back(event.GetString("counter"));
      if (name != "round_end") name += ' ' + event.GetString("kingdom");
    }
    return names;
  }

  /// What the log collector has been told, in any order.
  std::vector<std::string> Logged() const {
    // Unlike in Told, an entry that is sent twice is listed twice, and the comparison would fail.
    std::vector<std::string> entries;
    for (const std::string& body : backend.Requests("/receiver/v1/http/s3cret")) {
      const auto entry = Json::Deserialize(body);
      entries.push_back(entry.As<JsonObject>()->GetString("user_type") + ' ' +
                        entry.As<JsonObject>()->GetString("counter"));
    }
    return entries;
  }
};

TEST_F(FirstMatchTest, IsToldFromTheFirstStartToItsEnd) {
  {
    // The braces end the first launch before the second begins on the same loop.
    Launch first(main.loop);
    PlayUpTo("TutorialLobbyScene");
    // Marked as done without being played, as the second launch is expected in LobbyScene and not
    // in TutorialLobbyScene again.
    FirstTimeConfig::CompleteTutorial();
    // Gives the "session ended" that closes the list of the first launch. The second isn't quit,
    // so its list has none.
    first.game.Quit();
  }
  backend.Steer("set 1000 away 1");
  Launch second(main.loop);
  PlayUpTo("LobbyScene");
  PlayUpTo("GameScene");
  // Nobody plays from here on, so the end of the match stays until the test taps Exit.
  Reach("GameEndScene");
  for (int i = 0; i < 60; ++i) Frame();
  Testing::Tap(*second.game.stage.ActiveScene().Child("Exit"));
  // Time for the way back to the lobby, whose "view lobby" is the last event expected.
  for (int i = 0; i < 200; ++i) Frame();

  // What both launches tell alike, in this order, before their ways part.
  const std::vector<std::string> login{"session started",
                                       "qis_auth game_account",
                                       "qis_auth game_account",
                                       "performance load_time_mobile",
                                       "account_login guest",
                                       "app_open guest",
                                       " ",  // which user plays on which device
                                       "attack_booster_inventory app_open",
                                       "score_booster_inventory app_open"};
  std::vector<std::string> expected = login;
  expected.insert(expected.end(),
                  {"tutorial start", "tutorial play", "attack_booster_inventory game_start",
                   "score_booster_inventory game_start", "session ended"});
  // Checked only after the second launch, which may have delivered what the first couldn't finish
  // sending.
  EXPECT_EQ(NamesOf(Told(1)), expected);

  const std::vector<JsonObject> told = Told(2);
  // The length and the scores of the match differ with how it was played, so they are read from
  // the game.
  const Data::GameData& match = GameManager::Current().Data();
  expected = login;
  expected.insert(expected.end(),
                  {"view lobby", "performance load_time_mobile", "daily_bonus seen",
                   "daily_bonus claim", "play lobby", "play_now lobby", "game_start classic:easy",
                   "attack_booster_inventory game_start", "score_booster_inventory game_start"});
  // A round is one turn for each player: with a PlayerCount of 2, a CurrentTurn of 12 adds
  // "round_end" six times.
  expected.insert(expected.end(), match.CurrentTurn / Data::GameData::PlayerCount, "round_end");
  expected.insert(expected.end(), {"game_end classic", "view lobby"});
  EXPECT_EQ(NamesOf(told), expected);
  // The last event but one is "game_end". Scores of 210 and 180 have to appear in it as
  // ":210:180:". A failed comparison above doesn't end the test, so at() guards against a list
  // that is too short.
  EXPECT_THAT(told.at(told.size() - 2).GetString("class"),
              HasSubstr(Qorvel::Core::Format(":{0}:{1}:", match.MyScore(), match.TheirScore())));

  // The player is new in the first launch and existing in the second. Only the second has seen the
  // lobby, as the first ended at the tutorial's.
  EXPECT_THAT(Logged(),
              UnorderedElementsAre(
                  "new game_launch", "new login_screen", "new login_click", "new vendor_login",
                  "new web_server_login", "new game_server_login", "new login_time",
                  "existing game_launch", "existing login_screen", "existing login_click",
                  "existing vendor_login", "existing web_server_login",
                  "existing game_server_login", "existing login_time", "existing lobby_seen"));
}

/// Half of all new players learn from pages.
TEST_F(FirstMatchTest, BeginsOverTheBoardOfTheLessons) {
  Launch first(main.loop);
  Reach("TutorialLobbyScene");
  auto& match = GameManager::Current();
  const auto& user = Data::UserDataModel::Current();
  // The test chooses the pages itself, as a new player could also get the other lessons.
  match.SetSessionAsSoftTutorial({.UserId = user.UserId(), .Name = user.Name()});
  Data::BoosterManager::Current().Update(match.Data());
  using Pennoro::Core::Signals::SignalBus;
  SignalBus::Get<Config::ChangeSceneSignal>().Emit("MatchMakeScene");
  Reach("GameScene");
  std::vector<std::string> scenes;
  // Added after the board is reached, so the changes of scene that led here aren't recorded.
  const auto listening = SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
      [&](const std::string& scene) { scenes.push_back(scene); });
  WaitFor([] { return bool{PopupSystem::Current().CurrentPopup()}; }, "the pages");
  // The popup is looked up for each tap and has to be there still. After the fourth tap it's
  // expected to be gone.
  for (int page = 0; page < 4; ++page) {
    for (int frame = 0; frame < 20; ++frame) Frame();
    Testing::Tap(*PopupSystem::Current().CurrentPopup()->Owner().Child("Next"));
  }
  WaitFor([&] { return match.Data().IsTurnStarted; }, "the first turn");
  // After the pages the rival is a bot, but the match no longer counts as a tutorial.
  EXPECT_TRUE(match.IsRivalBot());
  EXPECT_FALSE(match.InTutorial());
  EXPECT_FALSE(PopupSystem::Current().CurrentPopup());
  // The board is asked for once more after the pages, with no other scene in between.
  EXPECT_THAT(scenes, testing::ElementsAre("GameScene"));
}

/// They open a second after the board, which stays until the login may replace it.
TEST_F(FirstMatchTest, TheLessonsDontFollowWhoeverWasAwayForLongAsTheyOpened) {
  Launch first(main.loop);
  Reach("TutorialLobbyScene");
  using Pennoro::Core::Signals::SignalBus;
  GameManager::Current().SetSessionAsSoftTutorial({.UserId = 1000, .Name = "Robin"});
  bool is_ready = false;
  // Listens before the change of scene is asked for, so the signal can't be missed.
  const auto listening =
      SignalBus::Get<Config::GameSceneReadySignal>().AddListener([&] { is_ready = true; });
  SignalBus::Get<Config::ChangeSceneSignal>().Emit("MatchMakeScene");
  WaitFor([&] { return is_ready; }, "the board");
  // Comes between the board and the pages, while these are still due.
  SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().Emit();
  Reach("LoginScene");
  Reach("TutorialLobbyScene");
  // Some more frames, in which pages that were still on their way could show up.
  for (int frame = 0; frame < 20; ++frame) Frame();
  EXPECT_FALSE(PopupSystem::Current().CurrentPopup());
}

TEST_F(FirstMatchTest, WhoeverBeginsAtTheTableSignsInAfterwardsAndFindsARival) {
  Views::Game::SinglePlaySetup lessons{.IsTutorial = true};
  // Current before the game is made and until it's gone, as the game begins right at the table.
  const Engine::MakeCurrent current(lessons);
  const Launch first(main.loop, "GameScene");
  PlayUpTo("GameEndScene");
  // A game that began at the table sends whoever comes to the lobby without a login on to
  // LoginScene.
  PlayUpTo("LoginScene");
  PlayUpTo("MatchMakeScene");
}

}  // namespace
}  // namespace Glintara
