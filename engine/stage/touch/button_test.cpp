/*
 * Taps, holds and drags simulated fingers on a button of 400 by 148 units in the middle of the
 * screen and counts its clicks. Many cases place the finger exactly on an edge, where shrinking,
 * moving or overlapping objects could take the touch away. Others end, disable or destroy
 * something while a touch or a task is under way.
 */
#include "engine/stage/touch/button.h"

#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touch_fixture.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

constexpr Vector2 OnButton{540, 960};
constexpr Vector2 Beside{100, 100};

class ButtonTest : public Testing::TouchTest {
 protected:
  // Lets a frame pass, so that the button has been laid out before the first touch.
  ButtonTest() { Run(); }

  /// However long a finger rests there.
  void ExpectClicksAt(Vector2 place) {
    // Holds for 1 to 8 frames to meet the button at different stages of shrinking. One click is
    // added per round, so the count equals the round, provided that it was 0 before.
    for (int frames = 1; frames < 9; ++frames) {
      Run(30);
      touches.Begin(0, place);
      Run(frames);
      touches.End(0, place);
      Run();
      EXPECT_EQ(clicks, frames);
    }
  }

  Object& object = Add(canvas, "Button", {400, 148});
  Button& button = object.Add<Button>();
  int clicks = 0;
  // The click ends with this handle, so it has to live as long as the test.
  Handle listener = button.OnClick([this] { ++clicks; });
};

TEST_F(ButtonTest, IsClickedWhenAFingerComesDownAndUpOnIt) {
  Tap(OnButton);
  EXPECT_EQ(clicks, 1);
  Tap(Beside);
  EXPECT_EQ(clicks, 1);

  // Neither coming down on the button and leaving, nor arriving from beside it, nor a cancelled
  // touch is a click.
  touches.Begin(0, OnButton);
  Run();
  touches.End(0, Beside);
  Run();
  touches.Begin(0, Beside);
  Run();
  touches.End(0, OnButton);
  Run();
  touches.Begin(0, OnButton);
  Run();
  touches.CancelAll();
  Run();
  EXPECT_EQ(clicks, 1);

  listener.End();
  Tap(OnButton);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, ListensOnlyWhileItMay) {
  button.SetInteractable(false);
  Tap(OnButton);
  button.SetInteractable(true);
  canvas.Get<Canvas>()->SetTouchable(false);
  Run();
  Tap(OnButton);
  canvas.Get<Canvas>()->SetTouchable(true);
  Run();
  touches.Begin(0, OnButton);
  Run();
  // Switching the object off breaks the touch, even though it is on again before the finger lifts.
  object.SetActive(false);
  Run();
  object.SetActive(true);
  touches.End(0, OnButton);
  Run();
  EXPECT_EQ(clicks, 0);
}

TEST_F(ButtonTest, WhateverLiesOnTopGetsTheTouch) {
  // The label takes the touch, but as a child of the button it passes for the button itself.
  Object& label = object.AddChild("Label");
  label.SetSize({100, 100});
  label.Add<Image>();
  Run();
  Tap(OnButton);
  EXPECT_EQ(clicks, 1);

  // The popup is no child of the button, so it keeps the touch.
  Object& popup = canvas.AddChild("Popup");
  popup.SetSize({1080, 1920});
  popup.Add<Image>();
  Run();
  Tap(OnButton);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, ShrinksUnderTheFingerAndSpringsBack) {
  touches.Begin(0, OnButton);
  Run(10);
  EXPECT_FLOAT_EQ(object.Scale().x, 0.94f);
  touches.End(0, OnButton);
  // Caught on the way back, while the scale overshoots towards 1.04.
  Run(8);
  EXPECT_GT(object.Scale().x, 1);
  Run(10);
  EXPECT_EQ(object.Scale(), (Vector2{1, 1}));
}

TEST_F(ButtonTest, AnswersUpToItsEdge) {
  // Half of 400 by 148: the lower left corner itself.
  ExpectClicksAt(OnButton - Vector2{200, 74});
}

TEST_F(ButtonTest, ALabelBesideItAnswersUpToItsOwnEdge) {
  Object& lower = Template("PrimaryButton").Make(canvas);
  lower.SetSize({100, 100});
  const auto listening = lower.Get<Button>()->OnClick([this] { ++clicks; });
  Object& label = Add(lower, "Label", {200, 60});
  label.SetAnchoredPosition({300, 0});
  label.Add<Image>();
  // The label is 60 high, so 28 is 2 units below its upper edge, and the finger loses it as soon
  // as it shrinks or moves down. It lies wholly outside the button's own 100 units.
  ExpectClicksAt(OnButton + Vector2{300, 28});
}

TEST_F(ButtonTest, AFingerBesideASmallerButtonInItStaysThere) {
  Object& smaller = Add(object, "Smaller", {100, 100});
  smaller.SetAnchoredPosition({110, 0});
  smaller.Add<Button>();
  // The smaller button spans 60 to 160 from the centre. The finger is on its right edge, which
  // moves inwards when the outer button shrinks, and the click must still go to the outer one.
  ExpectClicksAt(OnButton + Vector2{160, 0});
}

TEST_F(ButtonTest, AnswersAFingerUnderWhichItSlidesAway) {
  touches.Begin(0, OnButton);
  // 500 units are more than half the width, so the button has left the finger before it lifts.
  Tween::MoveAnchoredX(object, 500, 0.3s);
  Run(20);
  touches.End(0, OnButton);
  Run();
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonTest, RestsUntilItsTaskHasEndedHoweverThatEnds) {
  TaskCompletionSource<> task;
  const auto listener = button.OnClickUntilDone([&] { return task.Task(); });
  Tap(OnButton);
  EXPECT_FALSE(button.IsInteractable());
  // The task fails instead of finishing, and the button must open again all the same.
  task.SetError(std::runtime_error("no network"));
  Run();
  EXPECT_TRUE(button.IsInteractable());
}

TEST_F(ButtonTest, AClickMayDestroyIt) {
  // Added after the counting listener, which has therefore run when the canvas goes.
  const auto destroying = button.OnClick([this] { canvas.DestroyNow(); });
  Tap(OnButton);
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace Engine
