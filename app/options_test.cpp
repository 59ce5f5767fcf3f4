/*
 * Checks how command-line arguments become `Options`: what an argument sets besides its own field,
 * how values are split at their commas, and which message a refused argument gets. The tests call
 * the local `Read`, then take the options with `SuccessOrThrow` or the message with `ErrorValue`.
 * The help text is held against the parser as well, so the two can't disagree on whether a listed
 * option needs a value.
 */
#include "app/options.h"

#include <gmock/gmock.h>
#include <sstream>
#include <string>

namespace Glintara {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The span only views the braced list, which lives until the caller's full expression ends. That
// is long enough for `Options::Read` to run.
auto Read(std::initializer_list<const char*> arguments) {
  return Options::Read({arguments.begin(), arguments.size()});
}

TEST(OptionsTest, PrepareADevelopersMatch) {
  const Options options =
      Read({"--board", " 1 2  3 ", "--moves", "4,5", "--rounds", "12 0"}).SuccessOrThrow();
  // `--board` or `--moves` alone is enough to begin in the match; no scene has to be named.
  EXPECT_EQ(options.scene, "GameScene");
  EXPECT_THAT(options.single_play.Match.Board, ElementsAre(1, 2, 3));
  EXPECT_THAT(options.single_play.Moves, ElementsAre(4, 5));
  // The rounds "12 0" aren't taken as they stand: the match gets 10 in total and begins with 1.
  EXPECT_EQ(options.single_play.Match.TotalRound, 10);
  EXPECT_EQ(options.single_play.Match.CurrentRound, 1);

  const Options single_number = Read({"--moves", "7"}).SuccessOrThrow();
  EXPECT_EQ(single_number.scene, "GameScene");
  EXPECT_THAT(single_number.single_play.Moves, IsEmpty());
}

TEST(OptionsTest, RunUntilTheLastScreenshot) {
  const Options options =
      Read({"--headless", "--screenshot", "2.5,a,b.png", "--screenshot", "last.png"})
          .SuccessOrThrow();
  // Without `--frames`, the latest time of a screenshot decides: 2.5 seconds at 60 frames each are
  // 150.
  EXPECT_EQ(options.frames, 150);
  EXPECT_EQ(options.screenshots.at(0).at, Engine::Seconds{2.5});
  // Only the comma after the time separates, so a file name may have commas of its own.
  EXPECT_EQ(options.screenshots.at(0).file, "a,b.png");
  EXPECT_EQ(options.screenshots.at(1).at, std::nullopt);
}

TEST(OptionsTest, TouchWhatHasANameOrAPlace) {
  const auto touches = Read({"--touch", "1,Play", "--touch", "2.5,Rows/Button,3", "--touch",
                             "3,10,20", "--touch", "4,10,20,30,40"})
                           .SuccessOrThrow()
                           .touches;
  EXPECT_EQ(touches.at(0).name, "Play");
  EXPECT_EQ(touches.at(0).number, 1);
  EXPECT_EQ(touches.at(1).at, Engine::Seconds{2.5});
  EXPECT_EQ(touches.at(1).name, "Rows/Button");
  EXPECT_EQ(touches.at(1).number, 3);
  // With a single place, the finger also ends there, which makes it a tap.
  EXPECT_EQ(touches.at(2).to, (Engine::Vector2{10, 20}));
  EXPECT_EQ(touches.at(3).to, (Engine::Vector2{30, 40}));
}

TEST(OptionsTest, AreAsTheHelpSays) {
  std::istringstream help(Options::Usage);
  for (std::string line; std::getline(help, line);) {
    if (!line.starts_with("  --")) continue;
    // The name goes from the dashes to the next space. One space and then a word means a value,
    // two spaces mean none, so the columns of the help matter to this test.
    const std::string name = line.substr(2, line.find(' ', 2) - 2);
    const bool has_value = line.at(2 + name.size() + 1) != ' ';
    const auto alone = Read({name.c_str()});
    EXPECT_EQ(alone.IsSuccessful() ? "" : alone.ErrorValue(),
              has_value ? name + " needs a value" : "");
  }
}

TEST(OptionsTest, NameWhatIsWrong) {
  EXPECT_EQ(Read({"--headless", "--hedless"}).ErrorValue(), "unknown option --hedless");
  EXPECT_EQ(Read({"--frames"}).ErrorValue(), "--frames needs a value");
  EXPECT_EQ(Read({"--steer", "5,cut 1000"}).ErrorValue(), "--steer needs --headless");
  for (const auto& [option, value] :
       std::initializer_list<std::pair<const char*, const char*>>{{"--size", "10"},
                                                                  {"--size", "nan,nan"},
                                                                  {"--frames", "0"},
                                                                  {"--profile", "../me"},
                                                                  {"--board", "1 x"},
                                                                  {"--rounds", "5"},
                                                                  {"--touch", "inf,1,2"},
                                                                  {"--touch", "1,"},
                                                                  {"--touch", "1,Play,x"},
                                                                  {"--popup", "Popup - Info"},
                                                                  {"--popup", "2.5,above"},
                                                                  {"--steer", "cut 1000"}}) {
    // The last pair lacks `--headless` too, but the message is about the value: that is checked
    // first.
    EXPECT_EQ(Read({option, value}).ErrorValue(),
              std::string(option) + " can't be \"" + value + '"');
  }
}

}  // namespace
}  // namespace Glintara
