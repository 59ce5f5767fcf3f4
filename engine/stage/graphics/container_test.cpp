/*
 * Checks the sizes and places that rows, columns and grids give, and when in a frame they do so.
 * The first tests make a container from a layout and call `LayOut` themselves. The later ones run
 * whole frames of a stepped loop and leave the layout to the stage, looking at the result in a
 * given phase.
 */
#include "engine/stage/graphics/container.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/runtime/waits.h"
#include "engine/stage/graphics/column.h"
#include "engine/stage/graphics/grid.h"
#include "engine/stage/graphics/row.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class ContainerTest : public testing::Test {
 protected:
  template <class T>
  T& Add(Object& parent) {
    return parent.AddChild("").Add<T>();
  }

  /// As a layout has it: `<Row spacing='10'/>`.
  template <class T>
  T& Make(const std::string& element) {
    const Testing::TemporaryAssets assets;
    assets.Write("layouts/Container.xml", element);
    return *Template("Container").Make(stage.Root()).Get<T>();
  }

  Object& AddBox(const Component& container, Vector2 size) {
    Object& box = container.Owner().AddChild("");
    box.SetSize(size);
    return box;
  }

  /// The lower left corners of the children, counted from that of the container.
  static std::vector<Vector2> Corners(const Component& container) {
    // Inactive children are listed too, so an index counts them even though they take no room.
    std::vector<Vector2> corners;
    for (const Object* child : container.Owner().Children()) {
      corners.push_back(child->LocalPosition() + child->Area().Min() -
                        container.Owner().Area().Min());
    }
    return corners;
  }

  // Comes before `stage`, which is built with its loop and is destroyed before it.
  Testing::SteppedLoop main;
  Stage stage{main.loop};
};

TEST_F(ContainerTest, ARowIsAsLargeAsWhatIsShownInIt) {
  auto& row = Make<Row>("<Row padding='5 3 7 3' spacing='10'/>");
  AddBox(row, {20, 20});
  AddBox(row, {30, 90}).SetActive(false);
  AddBox(row, {40, 40});
  Object& line = AddBox(row, {});
  // Takes the row's full height and a width of 2.
  line.SetPlacement({.part = {0, 1}, .units = {2, 0}});
  // After the first pass the line is as high as the row. If that counted as a height to make room
  // for, the second pass would add the padding again.
  for (int i = 0; i < 2; ++i) row.LayOut();
  EXPECT_EQ(row.Owner().Size(), Vector2(5 + 20 + 10 + 40 + 10 + 2 + 7, 3 + 40 + 3));
  // The boxes are centred between the paddings: 3 + (40 - 20) / 2 = 13.
  EXPECT_EQ(Corners(row)[0], Vector2(5, 13));
  EXPECT_EQ(Corners(row)[2], Vector2(35, 3));
  EXPECT_EQ(line.Size(), Vector2(2, 46));

  // Without the highest box the row shrinks to 26, although the line was 46 high until then.
  row.Owner().Children()[2]->DestroyNow();
  row.LayOut();
  EXPECT_EQ(row.Owner().Size(), Vector2(5 + 20 + 10 + 2 + 7, 3 + 20 + 3));
}

TEST_F(ContainerTest, AColumnGoesDownBetweenItsEdges) {
  auto& column = Make<Column>("<Column padding='1 2 3 4' spacing='10'/>");
  AddBox(column, {20, 20});
  AddBox(column, {30, 90}).SetActive(false);
  AddBox(column, {40, 40});
  column.LayOut();
  EXPECT_EQ(column.Owner().Size().y, 2 + 20 + 10 + 40 + 4);
  // Counted from below: the bottom padding, the lower box and one gap. The hidden box adds neither
  // height nor a second gap.
  EXPECT_EQ(Corners(column)[0].y, 4 + 40 + 10);
  EXPECT_EQ(Corners(column)[2].y, 4);
}

TEST_F(ContainerTest, AGridFillsItsRowsFromEitherSide) {
  const auto corners = [this](const std::string& more) {
    auto& grid =
        Make<Grid>("<Grid columns='2' cell='10 20' spacing='1' padding='1 2 3 4' " + more + "/>");
    // The boxes are larger than a cell on purpose, as only `cell` may decide the size. Three of
    // them in two columns make two rows: 2 × 10 + 1 wide and 2 × 20 + 1 high, plus padding.
    for (int i = 0; i < 3; ++i) AddBox(grid, {50, 50});
    grid.LayOut();
    EXPECT_EQ(grid.Owner().Size(), Vector2(1 + 21 + 3, 4 + 41 + 2));
    return Corners(grid);
  };
  EXPECT_THAT(corners(""), ElementsAre(Vector2(1, 25), Vector2(12, 25), Vector2(1, 4)));
  EXPECT_THAT(corners("first-row='bottom'"),
              ElementsAre(Vector2(1, 4), Vector2(12, 4), Vector2(1, 25)));
  // The single box of the last row has 21 - 10 = 11 units to spare, so it starts at 1 + 5.5 = 6.5.
  EXPECT_THAT(corners("first-row='bottom' last-row-centered='true'"),
              ElementsAre(Vector2(1, 4), Vector2(12, 4), Vector2(6.5f, 25)));
}

// Nothing calls `LayOut` here: the width of 20 seen in `Draw` shows that the layout ran after
// `Update` in the same frame.
TEST_F(ContainerTest, WhatIsMadeInAFrameHasItsPlaceWhenThatIsDrawn) {
  Ref<Row> row;
  const Handle update = main.loop.On(FramePhase::Update, [&] {
    row = Add<Row>(stage.Root());
    AddBox(*row, {10, 10});
    AddBox(*row, {10, 10});
  });
  float width = 0;
  const Handle draw = main.loop.On(FramePhase::Draw, [&] { width = row->Owner().Size().x; });
  main.Frame();
  EXPECT_EQ(width, 20);
}

class Measurer : public Component {
 public:
  Vector2 size;

 private:
  // Runs within the frame, so it sees 10 only if the row was laid out before its components start.
  void OnStart() override { size = Owner().Size(); }
};

TEST_F(ContainerTest, WhoeverStartsKnowsItsSize) {
  auto& row = Add<Row>(stage.Root());
  auto& measurer = row.Owner().Add<Measurer>();
  AddBox(row, {10, 10});
  main.Frame();
  EXPECT_EQ(measurer.size.x, 10);
}

// Sizes have to travel from the inside out within one frame, since an outer column needs the final
// heights of the inner ones.
TEST_F(ContainerTest, NestedContainersAreFinalBeforeTheEndOfTheFrame) {
  auto& column = Add<Column>(stage.Root());
  auto& first = Add<Column>(column.Owner());
  auto& second = Add<Column>(column.Owner());
  AddBox(second, {10, 10});
  Vector2 place;
  const Handle end = main.loop.On(FramePhase::EndOfFrame, [&] { place = Corners(column)[1]; });
  main.Frame();
  EXPECT_EQ(place, Vector2(0, 0));

  // The inner column is given a height of 30 but grows to 70 around its box. That makes `first` 75
  // and the outer column 85; with the old height it would be 45.
  AddBox(AddBox(first, {10, 30}).Add<Column>(), {10, 70});
  AddBox(first, {10, 5});
  main.Frame();
  EXPECT_EQ(column.Owner().Size().y, 85);
  EXPECT_EQ(place, Vector2(0, 0));
  EXPECT_EQ(Corners(first)[0].y, 5);
}

}  // namespace
}  // namespace Engine
