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
#include "testing/stepped_loop.h"

using namespace Engine;

TEST(Layouts, AllCanBeLoadedShownAndDestroyedInTheMiddleOfTheirMotions) {
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 480);
  Touches touches(main.loop);
  Tweens tweens(main.loop);
  Drawing drawing(main.loop, screen);
  Stage stage(main.loop);
  Object& canvas = stage.Root().AddChild("Canvas");
  canvas.Add<Canvas>();

  std::vector<std::string> messages;
  const auto console =
      Console::Listen([&](const ConsoleMessage& message) { messages.push_back(message.text); });
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    ++count;
    try {
      const Template layout(file.path().stem().string());
      layout.Check();
      Object& made = layout.Make(canvas);
      for (int frame = 0; frame < 3; ++frame) main.Frame();
      made.Destroy();
      main.Frame();
    } catch (const LayoutError& error) {
      messages.push_back(error.what());
    }
  }
  EXPECT_GT(count, 0);
  EXPECT_THAT(messages, testing::IsEmpty());
}
