/*
 * Puts areas, an image and a button on the stage, moves scripted fingers over them and compares
 * what the areas heard. AddArea gives each area a listener that writes lines such as "board began"
 * into one shared list, so the order between areas shows too. Begin has to follow the setup and
 * come before the fingers, since it empties that list.
 */
#include "engine/stage/touch/touch_area.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/touch/touch_fixture.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Vector2 Middle{540, 960};

class TouchAreaTest : public Testing::TouchTest {
 protected:
  /// Runs until everything has its place on the screen.
  void Begin() {
    Run();
    heard.clear();
  }

  TouchArea& AddArea(Object& parent, std::string name, Vector2 size,
                     TouchArea::Drag drag = TouchArea::Drag::None) {
    auto& area = Add(parent, name, size).Add<TouchArea>(drag);
    listeners += area.OnTouch([this, name](const Touch& touch) {
      constexpr const char* Names[] = {"began", "moved", "rested", "ended", "cancelled"};
      if (touch.phase != TouchPhase::Stationary) {
        heard.push_back(name + " " + Names[static_cast<int>(touch.phase)]);
      }
    });
    return area;
  }

  std::vector<std::string> heard;
  // As the last member it is destroyed first, so no listener writes to `heard` once that is gone.
  Lifetime listeners;
};

TEST_F(TouchAreaTest, AFingerBelongsToWhatItBeganOn) {
  AddArea(stage.Root(), "board", {10, 10});
  canvas.Get<Canvas>()->SetSorting(Sorting{SortingLayer::UI});
  Object& popup = Add(canvas, "Popup", {300, 300});
  // It has no area, nor does anything above it in the tree, so TouchArea::At returns null here
  // instead of looking on to the board.
  popup.Add<Image>();
  Begin();

  // Across the open popup, and out of it.
  Drag(Middle, {540, 1300}, 2);
  touches.End(0, {540, 1300});
  Run();
  EXPECT_THAT(heard, IsEmpty());

  // On the board, and under the popup.
  Drag({540, 1300}, Middle, 1);
  touches.End(0, Middle);
  Run();
  EXPECT_THAT(heard, ElementsAre("board began", "board moved", "board ended"));
}

TEST_F(TouchAreaTest, IsFoundByItsNameWhereAFingerReachesIt) {
  const auto add = [&](std::string name, float height, Vector2 size = {200, 200}) -> Object& {
    Object& object = AddArea(canvas, std::move(name), size).Owner();
    object.SetLocalPosition({0, height});
    return object;
  };
  const Object& first = add("Row", 600);
  add("Row", 300).SetActive(false);
  Object& last = add("Row", 0);
  const Object& buy = AddArea(last, "Buy", {50, 50}).Owner();
  // A row reaches from -100 to 100 and Buy from 45 to 95, so the row's own middle stays free.
  last.Child("Buy")->SetLocalPosition({70, 0});
  add("Hidden", -300);
  add("Above", -300, {250, 250});
  Begin();

  EXPECT_EQ(Touchable("Row"), &first);
  EXPECT_EQ(Touchable("Row", 2), &last);
  EXPECT_EQ(Touchable("Row", 3), nullptr);
  EXPECT_EQ(Touchable("Canvas/Row/Buy"), &buy);
  for (const char* out_of_reach : {"Hidden", "Canvas", "Above/Buy"}) {
    EXPECT_EQ(Touchable(out_of_reach), nullptr) << out_of_reach;
  }
}

TEST_F(TouchAreaTest, KnowsTheFirstOfSeveralFingers) {
  AddArea(canvas, "board", {500, 500});
  Begin();
  touches.Begin(1, Middle);
  Run();
  touches.Begin(2, Middle);
  Run();
  touches.End(1, Middle);
  Run();
  // The area has no finger by now, but it takes one up only with its Began, so this end isn't
  // heard.
  touches.End(2, Middle);
  Run();
  EXPECT_THAT(heard, ElementsAre("board began", "board ended"));
}

TEST_F(TouchAreaTest, WhatGoesAwayLosesItsFinger) {
  TouchArea& area = AddArea(canvas, "board", {500, 500});
  Begin();
  Drag(Middle, {560, 960}, 1);
  area.Owner().SetActive(false);
  area.Owner().SetActive(true);
  // The finger still has the area as its owner, but the area forgot it when it was disabled, so no
  // end follows the cancel.
  touches.End(0, Middle);
  Run();
  EXPECT_THAT(heard, ElementsAre("board began", "board moved", "board cancelled"));
}

TEST_F(TouchAreaTest, ASecondTapHitsNothingThatHasJustCome) {
  AddArea(canvas, "settings", {500, 500});
  AddArea(canvas, "close", {100, 100});
  Object& close = *canvas.Child("close");
  Begin();
  Tap(Middle);
  close.SetActive(false);
  Run(5);
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre("close began", "close ended"));
  close.SetActive(true);
  heard.clear();
  Run(20);
  Tap(Middle);
  Run(60);  // the answer of a server
  close.DestroyNow();
  Run(5);
  // The last tap is long past, but what counts is when "close" was last there, and that is only a
  // few frames ago.
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre("close began", "close ended"));
  // It is 200 pixels away, where 100 is the limit, and still within "settings", which reaches to
  // 790.
  Tap({740, 960});  // this is no second tap
  EXPECT_THAT(heard, ElementsAre("close began", "close ended", "settings began", "settings ended"));
}

TEST_F(TouchAreaTest, ADragTakesTheFingerFromWhatLiesBelowIt) {
  TouchArea& pages = AddArea(canvas, "pages", {1080, 1920}, TouchArea::Drag::Horizontal);
  TouchArea& list = AddArea(pages.Owner(), "list", {1000, 1000}, TouchArea::Drag::Vertical);
  Button& button = Add(list.Owner(), "Button", {300, 300}).Add<Button>();
  int clicks = 0;
  listeners += button.OnClick([&] { ++clicks; });
  Begin();

  Drag(Middle, {550, 970}, 1);  // it only trembles
  touches.End(0, {550, 970});
  Run();
  EXPECT_EQ(clicks, 1);
  EXPECT_THAT(heard, IsEmpty());

  // The ways are (100, 10), (10, -100) and (-100, -10): the longer axis picks the taker, whatever
  // its sign.
  const std::vector<std::pair<Vector2, std::string>> cases{
      {{640, 970}, "pages"}, {{550, 860}, "list"}, {{440, 950}, "pages"}};
  for (const auto& [to, taker] : cases) {
    heard.clear();
    Drag(Middle, to, 1);
    touches.Move(0, Middle);  // the area that has the finger keeps it
    Run();
    touches.End(0, Middle);
    Run();
    // The taker hears Began and the first Moved in the same frame. The second Moved is the way
    // back to the middle, where the distance no longer matters.
    EXPECT_THAT(
        heard, ElementsAre(taker + " began", taker + " moved", taker + " moved", taker + " ended"));
  }

  // This finger is so fast that no frame sees it move.
  heard.clear();
  touches.Begin(0, Middle);
  touches.End(0, {640, 970});
  // The first frame shows the beginning, the second the end, and only there is the way of 100
  // pixels noticed.
  Run(2);
  EXPECT_THAT(heard, ElementsAre("pages began", "pages ended"));
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchAreaTest, AFingerStopsWhatMovesAndTouchesNothingInIt) {
  TouchArea& list = AddArea(canvas, "list", {1000, 1000}, TouchArea::Drag::Vertical);
  AddArea(list.Owner(), "row", {300, 300});
  list.SetMoving(true);
  Begin();
  // No drag is needed: the finger goes to the moving list as soon as it begins, past the row.
  Tap(Middle);
  EXPECT_THAT(heard, ElementsAre("list began", "list ended"));
}

}  // namespace
}  // namespace Engine
