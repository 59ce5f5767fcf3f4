/*
 * Taps a switch made from a template, steps the frames and compares its knob, its children and
 * what its listener heard. The tests cover who is told of a change, a slide that is cut short, and
 * the stages of a whole slide.
 */
#include "engine/stage/touch/toggle.h"

#include <gmock/gmock.h>
#include <vector>

#include "engine/stage/objects/template.h"
#include "engine/stage/touch/touch_fixture.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Vector2 Middle{540, 960};

class ToggleTest : public Testing::TouchTest {
 protected:
  bool IsSeen(const char* child) { return toggle.Owner().Child(child)->IsShown(); }

  Toggle& toggle = *Template("Switch").Make(canvas).Get<Toggle>();
};

TEST_F(ToggleTest, OnlyThePlayerCallsThoseWhoListen) {
  std::vector<bool> heard;
  toggle.SetOn(true);
  const Handle listener = toggle.OnToggle([&](bool is_on) { heard.push_back(is_on); });
  toggle.SetOn(false);
  toggle.SetOn(true);
  Run();
  EXPECT_THAT(heard, IsEmpty());
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre(false));
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre(false)) << "tapped twice in a hurry";
  // Outlasts the 0.54 s in which Switch ignores further clicks.
  Run(60);
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre(false, true));
}

TEST_F(ToggleTest, WhatTheGameSetsEndsASlideHalfWay) {
  toggle.SetOn(true);
  Run();
  Tap(Middle);
  Run(3);
  toggle.SetOn(true);
  // Long enough for the slide to have reached -32, had SetOn not killed it.
  Run(10);
  EXPECT_EQ(toggle.Owner().Child("Knob")->LocalPosition().x, 32);
  EXPECT_TRUE(IsSeen("On"));
}

TEST_F(ToggleTest, ShowsItsState) {
  toggle.SetOn(true);
  Run();
  const Object& knob = *toggle.Owner().Child("Knob");
  EXPECT_TRUE(IsSeen("On"));
  EXPECT_FALSE(IsSeen("Off"));
  EXPECT_EQ(knob.LocalPosition().x, 32);

  Tap(Middle);
  Run(3);
  EXPECT_LT(knob.LocalPosition().x, 32);
  // The slide has begun, but the children change over only after 0.07 s of it.
  EXPECT_TRUE(IsSeen("On"));
  Run(10);
  EXPECT_EQ(knob.LocalPosition().x, -32);
  EXPECT_TRUE(IsSeen("Off"));
  EXPECT_FALSE(IsSeen("On"));
}

}  // namespace
}  // namespace Engine
