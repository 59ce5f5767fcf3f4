/*
 * Starts the game against the served backend and reads the telemetry that arrives there. The game
 * is made only when a test asks for its first request, so a test can first set up what the game
 * finds at its start.
 */
#include <gmock/gmock.h>
#include <optional>
#include <string>

#include "app/game.h"
#include "app/served_game_fixture.h"
#include "engine/device/crash_record.h"

namespace Glintara {
namespace {

using testing::HasSubstr;

class TelemetryOfTheGame : public testing::Test, protected ServedGame {
 protected:
  /// Starts the game, and waits until the services hear of this count.
  std::string FirstRequestWith(const std::string& count) {
    game.emplace(main.loop, screen);
    game->drawing.SetWatched(false);
    std::string told;
    const auto has_counted = [&] {
      // Looks only at the newest request, and keeps it for the caller. For "crash" it must contain
      // "counter":"crash".
      const auto requests = backend.Requests("/track/events");
      if (!requests.empty()) told = requests.back();
      return told.find(R"("counter":")" + count + '"') != std::string::npos;
    };
    WaitFor(has_counted, count);
    return told;
  }

  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  std::optional<Game> game;
};

TEST_F(TelemetryOfTheGame, CountsItselfUnderAnAppOfItsOwn) {
  EXPECT_THAT(FirstRequestWith("csharp"), HasSubstr(R"("overrideAppId":"5000002")"));
}

TEST_F(TelemetryOfTheGame, TellsHowAnEarlierVersionHasCrashed) {
  const Engine::CrashRecord crash{
      .reason = "Segmentation fault", .version = "0.9", .stack = "Board::Swap"};
  // Has to be current before FirstRequestWith makes the game.
  const Engine::MakeCurrent current_crash(crash);
  const std::string told = FirstRequestWith("crash");
  // In a raw string, \n is a backslash and an n, as JSON writes a line break.
  EXPECT_THAT(told, HasSubstr(R"("attribute":"Segmentation fault\nBoard::Swap")"));
  EXPECT_THAT(told, HasSubstr(R"("genus":"0.9")"));
}

}  // namespace
}  // namespace Glintara
