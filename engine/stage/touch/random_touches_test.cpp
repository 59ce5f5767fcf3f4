/*
 * Presses, moves and lifts three fingers at random for 3600 frames, over pages of lists whose rows
 * are buttons, switches and text fields. Clicks and swipes refill the lists or destroy the scene
 * while its own callbacks run, and a new scene opens whenever there is none. At the end nothing
 * may be left: no console text, touch, object or keyboard.
 */
#include <array>
#include <gmock/gmock.h>

#include "engine/stage/graphics/clip.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/list.h"
#include "engine/stage/touch/pages.h"
#include "engine/stage/touch/text_field.h"
#include "engine/stage/touch/touch_fixture.h"
#include "testing/console_texts.h"

namespace Engine {
namespace {

/// Whatever a screen can hold, under fingers that do anything while scenes come and go.
class RandomTouchesTest : public Testing::TouchTest {
 protected:
  bool Chance(double part) { return main.random.Unit() < part; }

  Vector2 AnyPlace() {
    return screen.Size() *
           Vector2{static_cast<float>(main.random.Unit()), static_cast<float>(main.random.Unit())};
  }

  void OpenScene() {
    scene = Add(canvas, "Scene", {1080, 1920});
    const Ref<Pages> pages = scene->Add<Pages>();
    for (int page = 0; page < 3; ++page) {
      Object& object = Add(*scene, "Page", {1080, 1920});
      object.Add<Clip>();
      const Ref<List> list = Add(object, "List", {900, 1500}).Add<List>();
      Fill(list);
      // There is one such listener for each page, so a single swipe refills all three lists.
      listeners += pages->OnSwipe([=, this](int) { Fill(list); });
    }
  }

  /// Rows do what a careless screen would do: change the list, and leave in the middle of a click.
  void Fill(Ref<List> list) {
    // The listeners belong to the test and keep their references, so the list may be gone with its
    // scene.
    if (!list) return;
    list->Clear();
    list->Add<Button>(button, [=, this](Button& row) {
      listeners += row.OnClick([=, this] {
        ++clicks;
        // Refilling clears the list that holds the clicked row, in the middle of its click. The
        // other half of the clicks destroys the whole scene.
        if (Chance(0.5)) return Fill(list);
        if (scene) scene->DestroyNow();
      });
    });
    list->Add<TextField>(
        field, [this](TextField& row) { listeners += row.OnChange([this] { ++letters; }); });
    const auto count = static_cast<int>(main.random.Unit() * 200);
    for (int i = 0; i < count; ++i) {
      // Half of the rows are buttons, a quarter switches and a quarter text fields.
      list->Add<Object>(Chance(0.5) ? button : Chance(0.5) ? toggle : field, [](Object&) {});
    }
  }

  void MoveFinger(std::size_t id) {
    const auto finger = static_cast<std::int64_t>(id);
    // The chances follow one another: 10% begin, 9% end, 8.1% move, and otherwise the finger does
    // nothing. A finger may thus begin twice or end without having begun.
    if (Chance(0.1)) {
      places[id] = AnyPlace();
      touches.Begin(finger, places[id]);
    } else if (Chance(0.1)) {
      touches.End(finger, places[id]);
    } else if (Chance(0.1)) {
      places[id] = Lerp(places[id], AnyPlace(), 0.2f);
      touches.Move(finger, places[id]);
    }
  }

  Template button{"PrimaryButton"};
  Template toggle{"Switch"};
  Template field{"InputField"};
  Ref<Object> scene;
  Lifetime listeners;
  std::array<Vector2, 3> places;
  int clicks = 0;
  int letters = 0;
};

TEST_F(RandomTouchesTest, AMinuteOfThemLeavesNothingBehind) {
  const Testing::ConsoleTexts messages;
  drawing.SetWatched(false);
  // Text input starts switched off, so that the last check depends on what the fields do.
  SDL_StopTextInput();
  SDL_Event letter{.text = {.type = SDL_TEXTINPUT, .text = "a"}};
  for (int frame = 0; frame < 60 * 60; ++frame) {
    if (!scene) OpenScene();
    for (std::size_t finger = 0; finger < places.size(); ++finger) MoveFinger(finger);
    if (Chance(0.01)) touches.CancelAll();
    if (Chance(0.01)) scene->Destroy();
    TextField::Read(letter);
    Run();
  }
  if (scene) scene->Destroy();
  touches.CancelAll();
  Run(2);

  // Without enough clicks and letters, the checks below would pass without having tried much.
  EXPECT_GT(clicks, 5);
  EXPECT_GT(letters, 5);
  EXPECT_THAT(messages, testing::IsEmpty());
  EXPECT_EQ(touches.Count(), 0);
  EXPECT_THAT(canvas.Children(), testing::IsEmpty());
  EXPECT_FALSE(SDL_IsTextInputActive());
}

}  // namespace
}  // namespace Engine
