/*
 * Runs scenes and layouts on a stepped loop with a small screen in memory. One test makes and
 * destroys each file of the layouts folder and gathers complaints, the other counts allocations
 * while nothing happens.
 */
#include <filesystem>
#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/runtime/console.h"
#include "engine/runtime/folders.h"
#include "engine/stage/canvas.h"
#include "engine/stage/drawing.h"
#include "engine/stage/stage.h"
#include "engine/stage/template.h"
#include "engine/stage/touches.h"
#include "engine/stage/tweens.h"
#include "testing/allocations.h"
#include "testing/stepped_loop.h"

using namespace Engine;

namespace {

class ScenesTest : public testing::Test {
 protected:
  // Stays first: the members below take its loop when they are made, and are destroyed before it.
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 480);
  Touches touches{main.loop};
  Tweens tweens{main.loop};
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
};

TEST_F(ScenesTest, EveryLayoutCanBeShownAndDestroyedInTheMiddleOfItsMotions) {
  std::vector<std::string> messages;
  const auto console =
      Console::Listen([&](const ConsoleMessage& message) { messages.push_back(message.text); });
  Object& canvas = stage.Root().AddChild("Canvas");
  canvas.Add<Canvas>();

  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    ++count;
    try {
      Object& made = Template(file.path().stem().string()).Make(canvas);
      for (int frame = 0; frame < 3; ++frame) main.Frame();
      // After three frames, motions that have begun may still be running; one more frame shows
      // whether anything still reaches for the destroyed objects.
      made.Destroy();
      main.Frame();
    } catch (const LayoutError& error) {
      // Kept rather than thrown on, so one broken layout doesn't hide those after it.
      messages.push_back(error.what());
    }
  }
  // Without this, an empty folder would pass.
  EXPECT_GT(count, 0);
  EXPECT_THAT(messages, testing::IsEmpty());
}

TEST_F(ScenesTest, AnIdleFrameNeedsNoMemory) {
  stage.LoadScene("StartScene");
  stage.LoadScene("LoginScene");
  // Six seconds let the scene settle, so that one-time allocations aren't counted.
  main.Run(Seconds{6});
  const auto before = Testing::Allocations();
  main.Run(Seconds{1});
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
