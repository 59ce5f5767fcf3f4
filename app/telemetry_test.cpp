#include <gmock/gmock.h>

#include "app/game.h"
#include "app/served_game.h"

namespace Glintara {
namespace {

using testing::HasSubstr;

TEST(TelemetryOfTheGame, CountsItselfUnderAnAppOfItsOwn) {
  ServedGame served;
  Engine::Screen screen = Engine::Screen::InMemory(270, 480);
  Game game{served.main.loop, screen};
  game.drawing.SetWatched(false);
  std::string told;
  const auto has_counted = [&] {
    const auto requests = served.backend.Requests("/track/events");
    if (!requests.empty()) told = requests.back();
    return told.find(R"("counter":"csharp")") != std::string::npos;
  };
  served.WaitFor(has_counted, "the first count");
  EXPECT_THAT(told, HasSubstr(R"("overrideAppId":"5000002")"));
}

}  // namespace
}  // namespace Glintara
