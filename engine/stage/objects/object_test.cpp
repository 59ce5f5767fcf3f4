/*
 * Checks the arithmetic of placements and the search and order of children. The tests hang their
 * objects below a `screen` of 1000 by 2000 units, whose centre starts at the origin of the world.
 * No frame is run: places are worked out when asked for, so a change shows in the next read.
 */
#include "engine/stage/objects/object.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/stage/objects/stage.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using testing::ElementsAre;

MATCHER_P2(IsAt, x, y, "") {
  return std::abs(arg.x - x) < 0.001 && std::abs(arg.y - y) < 0.001;
}

class ObjectTest : public testing::Test {
 protected:
  Object& Add(Object& parent, const std::string& name, const Placement& placement = {}) {
    Object& object = parent.AddChild(name);
    object.SetPlacement(placement);
    return object;
  }

  // The order matters: the stage is built on the loop and has to be destroyed before it.
  Testing::SteppedLoop main;
  Stage stage{main.loop};
  Object& screen = Add(stage.Root(), "screen", {.units = {1000, 2000}});
};

TEST_F(ObjectTest, KeepsToItsSideOfTheParentWhateverTheSizes) {
  Object& bar =
      Add(screen, "bar", {.units = {200, 50}, .side = {0, 1}, .anchored_position = {10, -20}});
  // From the centre of the screen: -500 + 200 / 2 + 10 across, and 1000 - 50 / 2 - 20 up.
  EXPECT_THAT(bar.LocalPosition(), IsAt(-390, 955));
  bar.SetSize({300, 50});
  EXPECT_THAT(bar.LocalPosition(), IsAt(-340, 955));
  screen.SetSize({1200, 2000});
  EXPECT_THAT(bar.LocalPosition(), IsAt(-440, 955));
  EXPECT_THAT(bar.AnchoredPosition(), IsAt(10, -20));

  Object& half = Add(screen, "half", {.part = {0.5f, 1}, .units = {0, -100}, .side = {1, 0.5f}});
  EXPECT_THAT(half.Size(), IsAt(600, 1900));
  EXPECT_THAT(half.LocalPosition(), IsAt(300, 0));
  half.SetSize({700, 1900});
  EXPECT_THAT(half.Size(), IsAt(700, 1900));

  Object& safe = Add(screen, "safe", Placement::Between({0.1f, 0}, {1, 0.9f}));
  // The part is 0.9 both ways, and the sides come out as 0.1 / 0.1 = 1 and 0 / 0.1 = 0.
  EXPECT_THAT(safe.Size(), IsAt(1080, 1800));
  EXPECT_THAT(safe.ToWorld() * safe.Area().Min(), IsAt(-480, -1000));
}

TEST_F(ObjectTest, MovesTurnsAndGrowsWithItsParents) {
  screen.SetScale(0.01f);
  screen.SetPosition({5, 0});
  Object& hand = Add(screen, "hand");
  hand.SetLocalPosition({100, 0});
  EXPECT_THAT(hand.Position(), IsAt(6, 0));
  screen.SetRotation(90);
  EXPECT_THAT(hand.Position(), IsAt(5, 1));
  // This is 2 below the screen's origin: 200 units at this scale, along the negative x axis of the
  // turned screen.
  hand.SetPosition({5, -2});
  EXPECT_THAT(hand.LocalPosition(), IsAt(-200, 0));

  screen.SetScale(0);  // there is no way back from a point
  hand.SetPosition({1, 1});
  EXPECT_THAT(hand.LocalPosition(), IsAt(-200, 0));
}

TEST_F(ObjectTest, SettingTheSameAgainMovesNothing) {
  Object& stone = Add(screen, "stone", {.part = {0.3f, 0}, .side = {0.7f, 0.1f}});
  // Resizing after placing shifts the pivot, as the side that is kept lies elsewhere. So the
  // second round still has to put the stone back, and the third has nothing left to change.
  const auto set = [&] {
    stone.SetPosition({0.1f, 0.7f});
    stone.SetSize({33.3f, 7.7f});
  };
  set();
  set();
  const Placement before = stone.GetPlacement();
  set();
  EXPECT_EQ(stone.GetPlacement(), before);
}

TEST_F(ObjectTest, FindsTheNearestChildOfAName) {
  Object& you = Add(screen, "You");
  Object& rival = Add(screen, "Rival");
  Object& deep = Add(Add(you, "Plaque"), "Score");
  Object& near = Add(rival, "Score");
  // `You` comes first, but its score lies one level deeper.
  EXPECT_EQ(screen.Child("Score"), &near);
  EXPECT_EQ(screen.Child("You/Score"), &deep);
  EXPECT_EQ(screen.Child("You/Plaque/Score"), &deep);
  EXPECT_EQ(screen.Child("You/Rival"), nullptr);
}

TEST_F(ObjectTest, MovesInFrontOfItsSiblings) {
  Object& a = Add(screen, "a");
  Object& b = Add(screen, "b");
  Object& c = Add(screen, "c");
  a.MoveToFront();
  EXPECT_THAT(screen.Children(), ElementsAre(&b, &c, &a));
}

}  // namespace
}  // namespace Engine
