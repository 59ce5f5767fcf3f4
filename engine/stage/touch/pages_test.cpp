/*
 * Drags, swipes and taps on three pages as large as the canvas, then checks where the pages stand
 * and what they reported. Touches go in first, then frames are run so that the slide can end. Two
 * listeners note "to" when a finger lets go and "at" when the pages rest, and Events hands these
 * notes over and forgets them.
 */
#include "engine/stage/touch/pages.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/stage/touch/button.h"
#include "engine/stage/touch/touch_fixture.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Vector2 Middle{540, 960};

class PagesTest : public Testing::TouchTest {
 protected:
  PagesTest() {
    for (int i = 0; i < 3; ++i) {
      Add(Add(pages.Owner(), "Page", {1080, 1920}), "Button", {300, 300}).Add<Button>();
    }
    Run();
  }

  void Swipe(float way) {
    Drag(Middle, Middle + Vector2{way, 0});
    touches.End(0, Middle + Vector2{way, 0});
    Run(30);
  }

  std::vector<std::string> Events() { return std::exchange(events, {}); }

  Pages& pages = Add(canvas, "Pages", {1080, 1920}).Add<Pages>();
  std::vector<std::string> events;
  // Both handles are declared after the list of events, so they are destroyed before it.
  Handle swiped =
      pages.OnSwipe([this](int page) { events.push_back("to " + std::to_string(page)); });
  Handle arrived =
      pages.OnArrive([this](int page) { events.push_back("at " + std::to_string(page)); });
};

TEST_F(PagesTest, FollowTheFingerToTheNextPageOrBack) {
  Drag(Middle, Middle - Vector2{270, 0});
  // 270 of 1080 is a quarter of a page, so page 1 lies at (1 - 0.25) * 1080 = 810.
  EXPECT_FLOAT_EQ(pages.Position(), 0.25f);
  EXPECT_FLOAT_EQ(pages.Owner().Children()[1]->LocalPosition().x, 810);
  touches.End(0, Middle - Vector2{270, 0});
  Run(30);
  EXPECT_THAT(Events(), ElementsAre("to 1", "at 1"));
  EXPECT_EQ(pages.Owner().Children()[1]->LocalPosition().x, 0);

  // 100 / 1080 is about 0.09, less than the 0.12 that turns a page: page 1 slides back, and is
  // reported all the same.
  Swipe(100);
  EXPECT_THAT(Events(), ElementsAre("to 1", "at 1"));
  Swipe(270);
  EXPECT_THAT(Events(), ElementsAre("to 0", "at 0"));
  Swipe(800);
  EXPECT_THAT(Events(), ElementsAre("to 0", "at 0"));
}

TEST_F(PagesTest, SlideBackWhenTheOneInViewIsTakenAway) {
  pages.TurnTo(2);
  Run(30);
  pages.Owner().Children().back()->DestroyNow();
  // Page() is limited by the number of children, so it answers 1 before a layout has started the
  // slide.
  EXPECT_EQ(pages.Page(), 1);
  Run(30);
  EXPECT_EQ(pages.Position(), 1);
}

TEST_F(PagesTest, ADragThatIsCancelledTurnsNone) {
  Drag(Middle, Middle - Vector2{270, 0});
  touches.CancelAll();
  Run(30);
  EXPECT_EQ(pages.Page(), 0);
}

TEST_F(PagesTest, ADragCancelsTheClickBeneath) {
  int clicks = 0;
  const Handle clicked =
      pages.Owner().Children()[0]->Child("Button")->Get<Button>()->OnClick([&] { ++clicks; });
  const Object& button = *pages.Owner().Children()[0]->Child("Button");
  Swipe(-100);
  Run(30);
  EXPECT_EQ(clicks, 0);
  EXPECT_EQ(button.Scale(), (Vector2{1, 1}));
  Tap(Middle);
  EXPECT_EQ(clicks, 1);
}

TEST_F(PagesTest, TellOfWhatAFingerChoseAndObeyInSilence) {
  // A screen passes every swipe on to others, who ask for the page in turn.
  const Handle obedient = pages.OnSwipe([this](int page) { pages.TurnTo(page); });
  Swipe(-270);
  // Asking for the page they already slide to returns at once, so the obedient listener causes no
  // second arrival.
  EXPECT_THAT(Events(), ElementsAre("to 1", "at 1"));

  pages.TurnTo(0);
  Run(5);
  Swipe(-270);  // too early: it still slides
  EXPECT_THAT(Events(), ElementsAre("at 0"));

  Drag(Middle, Middle - Vector2{270, 0});
  // This also ends the hold, so the move and the end below are ignored and no "to" is noted.
  pages.TurnTo(2);  // takes them from the finger
  touches.Move(0, Middle);
  Run(30);
  touches.End(0, Middle);
  Run(30);
  EXPECT_EQ(pages.Owner().Children()[2]->LocalPosition().x, 0);
  EXPECT_THAT(Events(), ElementsAre("at 2"));
}

}  // namespace
}  // namespace Engine
