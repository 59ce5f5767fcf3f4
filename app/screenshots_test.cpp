/*
 * Plays a run of three frames, at 0.9, 1.0 and 1.1 seconds, with screenshots wanted at 1.0, at 1.5
 * and at the end.
 */
#include "app/screenshots.h"

#include <filesystem>
#include <gmock/gmock.h>

#include "engine/storage/temporary_folder.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Glintara {
namespace {

using namespace std::chrono_literals;

TEST(Screenshots, AreTakenAtTheirTimesAndMissedWhenTheRunEndsBefore) {
  Testing::SteppedLoop main;
  const Engine::Screen screen = Engine::Screen::InMemory(8, 8);
  const Engine::TemporaryFolder folder;
  const auto file = [&](const char* name) { return folder.Path() / name; };
  const auto is_kept = [&](const char* name) { return std::filesystem::exists(file(name)); };
  // Deliberately not in the order of their times, as the command line may name them in any order.
  Screenshots screenshots(main.loop, screen,
                          {{1.5s, file("late")}, {1s, file("early")}, {{}, file("last")}});
  const auto run = [&](Engine::Seconds step, bool is_last) {
    // The clock moves first, because `BeginFrame` compares the times with the current one; the
    // picture itself is taken within `RunFrame`.
    main.clock.Advance(step);
    const bool is_painted = screenshots.BeginFrame(is_last);
    main.loop.RunFrame();
    return is_painted;
  };

  EXPECT_FALSE(run(0.9s, false));
  EXPECT_TRUE(run(0.1s, false));
  EXPECT_TRUE(is_kept("early"));
  EXPECT_FALSE(is_kept("last"));

  // The last frame, at 1.1 s, takes the shot without a time but not the one for 1.5 s.
  EXPECT_TRUE(run(0.1s, true));
  EXPECT_TRUE(is_kept("last"));
  EXPECT_FALSE(is_kept("late"));
  const Testing::ConsoleTexts messages;
  EXPECT_FALSE(screenshots.Finish());
  EXPECT_THAT(messages, testing::ElementsAre(testing::HasSubstr("late")));
}

}  // namespace
}  // namespace Glintara
