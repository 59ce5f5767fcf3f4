/*
 * Fills a list with rows of two heights, scrolls it by jumps and by simulated fingers, and reads
 * back which text lies at a given depth. The expected texts follow from the heights: after a title
 * of 300, friend n begins at 300 + 100 n. The number of objects made is checked as well, since
 * rows are meant to share them.
 */
#include "engine/stage/touch/list.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/touch_fixture.h"
#include "testing/console_texts.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

using testing::ElementsAre;

constexpr Vector2 Middle{540, 960};

/// 1000 units high in the middle of the screen; rows are 100 and 300 high.
class ListTest : public Testing::TouchTest {
 protected:
  ListTest() {
    // The templates are made from these files, so they have to be written first.
    assets.Write("layouts/Friend.xml", R"(<Button size="100% 100" with="Text"/>)");
    assets.Write("layouts/Title.xml", R"(<Text size="100% 300"/>)");
    friend_row = Template("Friend");
    title_row = Template("Title");
  }

  void AddRow(const Template& kind, const std::string& text) {
    list.Add<Text>(kind, [text](Text& row) { row.SetText(text); });
  }

  void AddFriends(int count) {
    for (int i = 0; i < count; ++i) AddRow(friend_row, "friend " + std::to_string(i));
  }

  std::string TextAt(float below_top) {
    // The upper edge is 500 above the middle and y grows upwards, so 150 below the top is 350
    // above the middle.
    const Graphic* row = drawing.TouchedAt(Middle + Vector2{0, 500 - below_top});
    const Text* text = row ? row->Owner().Get<Text>() : nullptr;
    return text ? text->GetText() : "";
  }

  // Counts the objects that wait in a pool, too, as they remain children.
  std::size_t CountMade() { return list.Owner().Child("Rows")->Children().size(); }

  Testing::TemporaryAssets assets;
  Template friend_row;
  Template title_row;
  List& list = Add(canvas, "List", {800, 1000}).Add<List>();
  // The list adds its scroll when it is created, so this has to be declared after it.
  Scroll& scroll = *list.Owner().Get<Scroll>();
};

TEST_F(ListTest, ScrollsThroughAThousandRowsAndMakesThoseInView) {
  AddRow(title_row, "Friends");
  AddFriends(1000);
  Run();
  EXPECT_EQ(TextAt(150), "Friends");
  EXPECT_EQ(TextAt(350), "friend 0");
  // Friend 6 spans 900 to 1000.
  EXPECT_EQ(TextAt(950), "friend 6");

  // The title is row 0, so friend 500 is row 501.
  list.JumpTo(501);
  Run();
  EXPECT_EQ(TextAt(500), "friend 500");
  list.JumpTo(1000);
  Run();
  EXPECT_EQ(TextAt(990), "friend 999");
  EXPECT_EQ(scroll.Position(), scroll.LastPosition());
  list.JumpTo(0);
  Run();
  EXPECT_EQ(TextAt(150), "Friends");
  // A view of 1000 touches at most eleven friends at a time, and the title has an object of its
  // own.
  EXPECT_LE(CountMade(), 13u);
}

TEST_F(ListTest, ARowWithoutItsComponentCostsNoOther) {
  const Testing::ConsoleTexts messages;
  // The title has no Button, so showing this row fails. That costs one message, and the friend
  // below still appears.
  list.Add<Button>(title_row, [](Button& row) { row.SetInteractable(false); });
  AddFriends(1);
  Run();
  EXPECT_EQ(messages.size(), 1);
  EXPECT_EQ(TextAt(350), "friend 0");
}

TEST_F(ListTest, FollowsTheFingerAndGoesOnWhenItIsThrown) {
  AddFriends(1000);
  Run();
  Drag(Middle, Middle + Vector2{0, 300});
  EXPECT_EQ(scroll.Position(), 300);
  Run(10);  // the finger rests before it goes
  touches.End(0, Middle + Vector2{0, 300});
  Run(30);
  EXPECT_NEAR(scroll.Position(), 300, 5);

  Drag(Middle, Middle + Vector2{0, 300});
  // Without a rest the finger's speed carries the list on, well beyond the 600 of both drags.
  touches.End(0, Middle + Vector2{0, 300});
  Run(20);
  const float thrown = scroll.Position();
  EXPECT_GT(thrown, 700);
  touches.Begin(0, Middle);  // stops it
  Run(20);
  touches.End(0, Middle);
  Run(20);
  EXPECT_NEAR(scroll.Position(), thrown, 50);

  // A fast pull the other way runs against the start, and the list must settle exactly there.
  Drag(Middle, Middle - Vector2{0, 900}, 2);
  touches.End(0, Middle - Vector2{0, 900});
  Run(90);
  EXPECT_EQ(scroll.Position(), 0);
}

TEST_F(ListTest, IsStillThereWhenAFrameTakesNoTime) {
  AddFriends(1000);
  Run();
  Drag(Middle, Middle + Vector2{0, 300});
  touches.Move(0, Middle + Vector2{0, 330});
  // The finger moves while no time passes, so a speed taken as way over time would have no bound.
  main.Frame(Seconds{0});  // the first one after a pause
  touches.End(0, Middle + Vector2{0, 330});
  Run(90);
  EXPECT_LT(scroll.Position(), 2000);
  EXPECT_GE(scroll.Position(), 0);
}

TEST_F(ListTest, ComesBackFromBeyondItsEnds) {
  AddFriends(2);
  Run();
  Drag(Middle, Middle - Vector2{0, 300});
  // Two rows are lower than the list, so there is nowhere to scroll. Beyond the end the rows
  // follow only part of the finger's 300 units.
  EXPECT_LT(scroll.Position(), -100);
  EXPECT_GT(scroll.Position(), -200);
  touches.End(0, Middle - Vector2{0, 300});
  Run(60);
  EXPECT_EQ(scroll.Position(), 0);
}

TEST_F(ListTest, StaysWhereItIsWhenItIsFilledAnew) {
  AddFriends(100);
  Run();
  list.JumpTo(50);
  Run();
  const std::size_t made = CountMade();
  list.Clear();
  AddRow(title_row, "Friends");
  AddFriends(99);
  Run();
  // Row 50 in the middle puts the position at 5050 - 500 = 4550. After the refill, 500 below that
  // is 5050, and (5050 - 300) / 100 = 47.5 falls into friend 47.
  EXPECT_EQ(TextAt(500), "friend 47");
  // The friends' objects are used again; only the title may need a new one.
  EXPECT_LE(CountMade(), made + 1);

  list.Clear();
  AddFriends(3);
  Run();
  EXPECT_EQ(TextAt(50), "friend 0");
  // Three rows end at 300, and no object of the longer list may be left below them.
  EXPECT_EQ(TextAt(350), "");
  list.Clear();
  Run();
  EXPECT_EQ(TextAt(50), "");
}

TEST_F(ListTest, AScrollMovesWhateverIsHigherThanItself) {
  // Frees the middle of the screen for the scroll that is made here.
  list.Owner().SetActive(false);
  assets.Write("layouts/Shop.xml", R"(
      <Scroll size="800 1000">
        <Column name="Content" spacing="50" size="100% 0">
          <Friend text="beginner"/> <Title text="coins"/> <Title text="more"/> <Title text="most"/>
        </Column>
      </Scroll>)");
  Template("Shop").Make(canvas);
  Run();
  EXPECT_EQ(TextAt(50), "beginner");
  // The rows begin at 0, 150, 500 and 850 and end at 1150, so 950 is in the last.
  EXPECT_EQ(TextAt(950), "most");
  Drag(Middle, Middle + Vector2{0, 140});
  // 140 of the 150 units that can be scrolled put 190 at this depth, within the coins that begin
  // at 150.
  EXPECT_EQ(TextAt(50), "coins");
}

}  // namespace
}  // namespace Engine
