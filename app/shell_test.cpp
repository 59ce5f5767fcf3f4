/*
 * Runs the game without a window, on a clock that the tests move, and checks how pauses, long
 * absences and logins show in its log, signals, telemetry and push tags. A Run holds one game with
 * its loop and screen, and its methods stand for a player who logs in to the fixture's server or
 * goes away for a while. Tests make the data folder before the Run, so that it outlives the game.
 * The last test needs no game: it compares the settings that the sources read with the example
 * configuration.
 */
#include "app/shell.h"

#include <array>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <filesystem>
#include <gmock/gmock.h>
#include <re2/re2.h>
#include <set>
#include <string>
#include <vector>

#include "app/game.h"
#include "app/game_log.h"
#include "core/signals/signal_bus.h"
#include "engine/device/local_push_notifications.h"
#include "engine/storage/configuration.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "framework/adapters/one_signal_notifications.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/signals/application_signals.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/login_signals.h"
#include "testing/stepped_loop.h"
#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;
using Engine::Configuration;
using Network::GameService;
using Network::Socket::Response::AuthenticateResponse;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Notifications::Remote::OneSignalNotifications;
using Qtr::Systems::Logging::LogLevel;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;

/// A game server that lets everybody in, whatever they say.
void LetIn(asio::ip::tcp::socket& socket) {
  const std::string answer =
      Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(AuthenticateResponse()));
  // The answer goes out after each read, not after each message, so a request that comes in two
  // pieces is answered twice. Only an exception ends the loop: read_some throws when the other
  // side closes.
  for (std::array<char, 1024> bytes{};;) {
    socket.read_some(asio::buffer(bytes));
    asio::write(socket, asio::buffer(answer));
  }
}

class ShellTest : public testing::Test {
 protected:
  // The order of the members matters: the game is built from the loop and the screen, and so must
  // end before them.
  struct Run {
    Testing::SteppedLoop main;
    Engine::Screen screen = Engine::Screen::InMemory(270, 480);
    Game game{main.loop, screen};

    Run() { game.drawing.SetWatched(false); }

    // No frame runs between the pause and the return, so the game meets the whole absence as one
    // jump of the clock.
    void ComeBackAfter(Engine::Seconds time) {
      game.Pause();
      main.clock.Advance(time);
      game.Resume();
    }

    // The signal names the player and the server before Connect is called, and the handle from
    // BeginLogin is kept until the login is through. A failed ASSERT leaves only this method; the
    // calling test goes on.
    void LogIn(int port) {
      const auto login = Systems::ConnectionHandler::Current().BeginLogin();
      SignalBus::Get<Config::PostWebServiceLoginSignal>().Emit(
          {.UserId = 7, .Servers = {{{"127.0.0.1", port}}}});
      ASSERT_TRUE(Testing::Wait(GameService::Current().Connect(), main.loop));
      ASSERT_TRUE(Testing::Wait(GameService::Current().LogIn("s3cret"), main.loop));
    }
  };

  /// From the start to the end; gives what the log says, without its times.
  std::vector<std::string> Play() {
    const Engine::TemporaryDataFolder data_folder;
    const GameLog log;
    std::vector<std::string> lines;
    // Cuts what stands before the first bar, as times differ from run to run. Each line needs a
    // bar: without one, find gives npos and substr throws.
    const auto listening = QtrLogger::Subscribe(
        [&](LogLevel, const std::string& line) { lines.push_back(line.substr(line.find('|'))); });

    Run run;
    run.main.Run(0.5s);
    run.LogIn(server.Port());
    // 180 s is just enough to end the session, so the connection is gone and the login scene is
    // back before the second login.
    run.ComeBackAfter(180s);
    run.main.Run(0.5s);
    EXPECT_FALSE(GameService::Current().IsConnected());
    EXPECT_EQ(SceneLoadingSystem::Current().CurrentSceneName(), "LoginScene");
    run.LogIn(server.Port());
    run.game.Quit();
    return lines;
  }

  // Linux lists each thread of the process as an entry of this folder. A default-made iterator is
  // the end of the listing.
  static std::ptrdiff_t CountThreads() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
  }

  // Part of the fixture, so it outlives the games of a test, and both logins of a Play go to the
  // same port.
  const Testing::TcpPeer server{LetIn};
};

TEST_F(ShellTest, TheGameRunsTheSameWayEveryTimeAndLeavesNothingBehind) {
  const auto lines = Play();
  // Without this, runs that log nothing at all would also be equal.
  EXPECT_THAT(lines, testing::Contains(testing::HasSubstr("QDK")));
  // Counted after a first run, so that threads which start once and then stay don't look like a
  // leak.
  const auto threads = CountThreads();
  for (int i = 0; i < 5; ++i) EXPECT_EQ(Play(), lines);
  // A leak of one thread per run would add five: from 4 threads, 8 still pass and 9 fail.
  EXPECT_LT(CountThreads(), threads + 5);  // the last threads may not have ended yet
  EXPECT_EQ(Engine::current<GameService>, nullptr);
  EXPECT_EQ(Engine::current<Data::UserDataModel>, nullptr);
}

TEST_F(ShellTest, WhatAPlayerHasNotSeenYetIsNotForTheNextOne) {
  const Engine::TemporaryDataFolder data_folder;
  const GameLog log;
  const Run run;
  // Current() is asked after the signal, so the answer comes from the model that is current once
  // this user has logged in.
  const auto has_news_after_login = [](std::int64_t user) {
    SignalBus::Get<Config::PostWebServiceLoginSignal>().Emit({.UserId = user});
    return Data::EpisodesModel::Current().IsEpisodeIncreased();
  };
  // Only makes user 7 the current player, so that the news set next is theirs; the answer doesn't
  // matter yet.
  has_news_after_login(7);
  Data::EpisodesModel::Current().SetEpisodeIncreaseInfo({});
  EXPECT_TRUE(has_news_after_login(7));
  EXPECT_FALSE(has_news_after_login(8));
}

TEST_F(ShellTest, WhoWasAwayForThreeMinutesLogsInAnew) {
  const Engine::TemporaryDataFolder data_folder;
  const GameLog log;
  Run run;
  std::string logged;
  const auto reading =
      QtrLogger::Subscribe([&](auto, const std::string& line) { logged += line + '\n'; });
  std::vector<std::string> signals;
  // Declared after the strings that the listeners write to, so the listeners go first.
  Engine::Lifetime listening;
  listening += SignalBus::Get<Config::ApplicationPausedSignal>().AddListener(
      [&] { signals.push_back("paused"); });
  listening += SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().AddListener(
      [&] { signals.push_back("reconnect"); });
  listening +=
      SignalBus::Get<Config::ApplicationResumedSignal>().AddListener([&](Engine::Seconds away) {
        signals.push_back("back after " + Qorvel::Core::ToText(away.count()));
      });
  listening += SignalBus::Get<Config::ApplicationFocusChangedSignal>().AddListener(
      [&](bool is_in_front) { signals.push_back(is_in_front ? "in front" : "behind"); });

  run.main.Run(1s);
  // Just below the limit, so "reconnect" is not among the signals.
  run.ComeBackAfter(179.99s);
  // The exchange empties the list, so each check sees only the signals of its own absence.
  EXPECT_THAT(std::exchange(signals, {}),
              ElementsAre("paused", "behind", "back after 179.99", "in front"));
  EXPECT_THAT(logged, HasSubstr("OnApplicationPause True"));
  EXPECT_THAT(logged, HasSubstr("OnApplicationPause Heartbeat resumed."));
  run.main.Run(1s);

  // While a phone sleeps, its date goes on, but not the clock that counts the game's running time.
  run.game.Pause();
  // Moves the date alone. The 8 h must arrive as 8 * 3600 = 28800 s, so the time away can't come
  // from the running clock.
  run.main.clock.SetUtcNow(run.main.clock.UtcNow() + 8h);
  run.game.Resume();
  EXPECT_THAT(std::exchange(signals, {}),
              ElementsAre("paused", "behind", "reconnect", "back after 28800", "in front"));

  // A computer may sleep with the game in front.
  run.main.clock.SetUtcNow(run.main.clock.UtcNow() + 8h);
  // Nobody calls Pause or Resume here: the game has to notice the leap of the date from its own
  // frames, and then send the same signals as for a real pause.
  for (int frame = 0; frame < 2; ++frame) run.main.loop.RunFrame();
  EXPECT_THAT(std::exchange(signals, {}),
              ElementsAre("paused", "behind", "reconnect", "back after 28800", "in front"));

  // The limit itself counts as too long, where 179.99 s did not.
  run.ComeBackAfter(180s);
  EXPECT_THAT(signals, ElementsAre("paused", "behind", "reconnect", "back after 180", "in front"));
}

TEST_F(ShellTest, ThePushServiceKnowsWhoThePlayerIsAndWhetherTheyWantToHear) {
  const Engine::TemporaryDataFolder data_folder;
  Run run;
  run.main.Run(0.5s);
  const auto push = std::make_shared<Engine::LocalPushNotifications>();
  const OneSignalNotifications notifications(push, "1", nullptr,
                                             std::make_shared<Qorvel::Core::Util::Preferences>());
  run.ComeBackAfter(1s);
  EXPECT_THAT(push->Tags(), IsEmpty()) << "nobody knows yet what they have";
  run.LogIn(server.Port());
  EXPECT_EQ(push->ExternalUserId(), "7");
  AuthenticateResponse player;
  player.Coins = 1250;
  player.Trophy = 340;
  Data::UserDataModel::Current().Update(player);
  // The tags are expected after another absence, now that the model holds the player's numbers.
  run.ComeBackAfter(1s);
  EXPECT_THAT(push->Tags(), ElementsAre(Pair("Coins", "1250"), Pair("Trophy", "340")));

  using enum Data::UserConfigType;
  auto& settings = Data::UserConfigModel::Current();
  // Switching the other settings off must not silence the notifications: "gift" still has to be
  // shown.
  for (const auto other : {Challenge, Sound, Music, Vibration}) settings.Toggle(other, false);
  push->Receive("gift");
  settings.Toggle(Notifications, false);
  // Arrives while notifications are off. It is dropped, not kept for later, as the list of what
  // was shown proves.
  push->Receive("nothing");
  settings.Toggle(Notifications, true);
  push->Receive("another gift");
  EXPECT_THAT(push->Shown(), ElementsAre("gift", "another gift"));
}

TEST_F(ShellTest, ANewConnectionIsToldAfterTheEndOfTheOldOne) {
  const Engine::TemporaryDataFolder data_folder;
  Run run;
  run.main.Run(0.5s);
  run.LogIn(server.Port());
  // Below the limit, so the game must still be logged in afterwards.
  run.ComeBackAfter(60s);
  run.main.Run(0.5s);
  EXPECT_TRUE(GameService::Current().IsLoggedIn()) << "the server wasn't silent, the game was";
  // Starts to record only here, so the events of the first login don't count.
  const Qtr::Tracking::TrackedEvents told;
  run.ComeBackAfter(180s);
  // The test doesn't log in again: both events have to come from what the game does by itself in
  // this time.
  run.main.Run(3s);
  std::vector<std::string> connections;
  std::set<std::string> ids;
  for (const auto& event : told.events) {
    if (event.Counter != "connection") continue;
    connections.push_back(event.Kingdom);
    ids.insert(event.Attribute);
  }
  EXPECT_THAT(connections, ElementsAre("disconnect", "reconnect"));
  // Both events carry the same id, so the set keeps one.
  EXPECT_EQ(ids.size(), 1U);
}

TEST(ExampleConfiguration, NamesEverySettingThatTheCodeReads) {
  const auto read = [](const std::filesystem::path& file) {
    std::error_code error;
    return Engine::ReadFile(file, error);
  };
  const std::string example = read("config/example.conf");
  std::set<std::string> settings;
  // The paths are relative, so the test has to run in the root of the sources.
  for (const char* folder :
       {"app", "core", "engine", "framework", "game", "purchases", "services", "telemetry"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
      if (file.path().extension() != ".cpp" || file.path().stem().string().ends_with("_test")) {
        continue;
      }
      const std::string code = read(file.path());
      // Only a view into the code, which must stay alive while the search moves the view past each
      // match.
      re2::StringPiece rest(code);
      // Finds calls such as Get("game.address"), where the name is the only argument and has one
      // dot.
      for (std::string name;
           re2::RE2::FindAndConsume(&rest, R"re(Get\(\s*"([a-z-]+\.[a-z-]+)"\))re", &name);) {
        settings.insert(name);
        // The example must have the setting commented out at the start of a line, as in "#
        // game.address = ".
        EXPECT_THAT(example, testing::HasSubstr("\n# " + name + " = ")) << file.path();
      }
    }
  }
  // Fails if the pattern no longer finds the calls, when the loop above would check nothing.
  EXPECT_GT(settings.size(), 5U);
}

}  // namespace
}  // namespace Glintara
