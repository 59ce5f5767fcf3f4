/*
 * Runs a whole game on an in-memory screen and checks what has to hold wherever the player is.
 * Layouts may vanish in the middle of their motions, a pause writes the player's numbers to disk,
 * an idle second needs no memory, and popups leave nothing behind. The tests step the loop
 * themselves with Frame or Run, and reach the game through touches, signals and the current popup
 * system.
 */
#include "app/game.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <vector>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/template.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/scene_signals.h"
#include "testing/allocations.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

using namespace Engine;
using namespace Qtr::Popups;
using Glintara::Views::Popup::InfoPopup;
using Glintara::Views::Popup::InfoPopupData;

namespace {

constexpr Vector2 CloseButton{244, 327};
constexpr Vector2 ActionButton{135, 202};

class GameTest : public testing::Test {
 protected:
  void Tap(Vector2 place) {
    game.touches.Begin(0, place);
    game.touches.End(0, place);
  }

  // Lasts until the popup is answered, so a finished task proves that nobody waits for an answer
  // any more. Where no popup comes back, the visit ends at once.
  Task<> Visit(StackingOptions stacking, EPopupPriority priority) {
    const auto popup = co_await PopupSystem::Current().ShowPopup<InfoPopup>(
        "Popup - Info", InfoPopupData(), stacking, {}, priority);
    if (popup) co_await popup->Answer();
  }

  static int CountObjects(const Object& object) {
    int count = 1;
    for (const Object* child : object.Children()) count += CountObjects(*child);
    return count;
  }

  // The order counts: the folder exists before the game and outlives it, and the loop and the
  // screen must be there for the game's constructor.
  const TemporaryDataFolder data_folder;
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 480);
  Glintara::Game game{main.loop, screen};
};

TEST_F(GameTest, EveryLayoutCanBeShownAndDestroyedInTheMiddleOfItsMotions) {
  Testing::ConsoleTexts messages;
  Object& canvas = game.stage.Root().AddChild("Canvas");
  canvas.Add<Canvas>();

  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    ++count;
    try {
      // Three frames start the layout's motions without ending them. The frame after Destroy gives
      // whatever still runs the chance to miss its objects.
      Object& made = Template(file.path().stem().string()).Make(canvas);
      for (int frame = 0; frame < 3; ++frame) main.Frame();
      made.Destroy();
      main.Frame();
    } catch (const LayoutError& error) {
      // Errors join the console's texts, so one broken layout doesn't stop the loop, but still
      // fails the comparison below.
      messages.push_back(error.what());
    }
  }
  EXPECT_GT(count, 0);
  EXPECT_THAT(messages, testing::ElementsAre("SceneName: LoginScene"));
}

TEST_F(GameTest, WhatThePlayerHasReachedOutlivesAKillInTheBackground) {
  KeyValueStore::Current().SetInt("stars", 3);
  game.Pause();
  EXPECT_EQ(KeyValueStore(DataFolder() / "preferences").GetInt("stars"), 3);
}

TEST_F(GameTest, AnIdleFrameNeedsNoMemory) {
  const auto needs_memory = [this] {
    const auto before = Testing::Allocations();
    main.Run(Seconds{1});
    return Testing::Allocations() != before;
  };
  for (const char* scene : {"LoginScene", "LobbyScene"}) {
    Pennoro::Core::Signals::SignalBus::Get<Glintara::Config::ChangeSceneSignal>().Emit(scene);
    main.Run(Seconds{6});
    // One quiet second among ten is enough; the tenth busy one ends the test.
    int attempts = 0;  // now and then something is due, and needs some
    while (needs_memory()) ASSERT_LT(++attempts, 10) << scene;
  }
}

TEST_F(GameTest, HundredsOfPopupsComeAndGoAtAnyMomentWhileScenesChange) {
  game.drawing.SetWatched(false);
  main.Frame();
  const int objects = CountObjects(game.stage.Root());

  const auto chance = [&](double part) { return main.random.Unit() < part; };
  std::vector<Task<>> visits;
  while (visits.size() < 300) {
    if (chance(0.1)) {
      const StackingOptions stacking{.IsStacking = chance(0.5), .KeepPrevious = chance(0.5)};
      // The second chance is only drawn if the first fails: 5% are ShowStopper, 0.3 * 95% = 28.5%
      // High, and 66.5% Normal.
      visits.push_back(Visit(stacking, chance(0.05)  ? EPopupPriority::ShowStopper
                                       : chance(0.3) ? EPopupPriority::High
                                                     : EPopupPriority::Normal));
    }
    if (chance(0.05)) Tap(chance(0.5) ? CloseButton : ActionButton);
    if (const auto popup = PopupSystem::Current().CurrentPopup(); popup && chance(0.02))
      popup->Dismiss();
    if (chance(0.001)) PopupSystem::Current().ClearAndDismiss();
    if (chance(0.01)) {
      Pennoro::Core::Signals::SignalBus::Get<Glintara::Config::ChangeSceneSignal>().Emit(
          "LoginScene");
    }
    main.Frame();
  }
  // Closes popups until none is left: then their canvas is switched off.
  while (game.stage.Root().Child("Popups")->Get<Canvas>()->IsEnabled()) {
    Tap(CloseButton);
    main.Run(Seconds{0.5});
  }
  main.Run(Seconds{1});

  for (const auto& visit : visits) EXPECT_TRUE(visit.IsDone());
  // Equal to the count from before the first popup, so neither popups nor scene changes have left
  // objects behind.
  EXPECT_EQ(CountObjects(game.stage.Root()), objects);
}

}  // namespace
