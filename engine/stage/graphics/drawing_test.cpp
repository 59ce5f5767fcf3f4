/*
 * Checks what the drawing shows, where things lie and what a touch reaches, by running whole
 * frames against a screen in memory. A test builds objects under the stage; Shown runs one frame
 * and captures the picture, and ColorAt and Middle sample it. Touches are looked up in the list
 * that the last frame left, so after a change a test runs a frame before it asks. The screen of
 * 270 by 600 shows a canvas of 1080 by 2400, which makes one pixel four canvas units.
 */
#include "engine/stage/graphics/drawing.h"

#include <array>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <latch>
#include <string>

#include "engine/runtime/workers.h"
#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/graphics/cover.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/safe_area.h"
#include "engine/stage/graphics/sorting_group.h"
#include "engine/stage/graphics/sprite.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/objects/template.h"
#include "engine/storage/texts.h"
#include "testing/allocations.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"
#include "testing/wait.h"

namespace Engine {
namespace {

constexpr Color Red{1, 0, 0};
constexpr Color Green{0, 1, 0};
constexpr Color Blue{0, 0, 1};

class DrawingTest : public testing::Test {
 protected:
  Object& Add(Object& parent, Vector2 position, Vector2 size) {
    Object& object = parent.AddChild("");
    object.SetSize(size);
    object.SetLocalPosition(position);
    return object;
  }

  Image& AddImage(Object& parent, Vector2 position, Vector2 size, Color color) {
    Image& image = Add(parent, position, size).Add<Image>();
    image.SetColor(color);
    return image;
  }

  Canvas& AddCanvas() { return stage.Root().AddChild("Canvas").Add<Canvas>(); }

  // The capture has to happen inside the frame, at its end, before the picture is presented. The
  // handle lives just as long as this call, so later frames are not captured.
  Bitmap Shown() {
    std::optional<Bitmap> shown;
    const Handle end = main.loop.On(FramePhase::EndOfFrame, [&] { shown = screen.Capture(); });
    main.Frame();
    return std::move(*shown);
  }

  /// What the next frame shows at that part of the screen, from its lower left corner.
  Color ColorAt(Vector2 part) { return ColorAt(part, Shown()); }
  static Color ColorAt(Vector2 part, const Bitmap& shown) {
    // Rows count from the top, so the height is turned round: {0.5, 0.5} is column 135 and row
    // 300. A height of 0 would give row 600, one past the last, so it has to be above 0.
    const int x = static_cast<int>(part.x * static_cast<float>(shown.Width()));
    const int y = static_cast<int>((1 - part.y) * static_cast<float>(shown.Height()));
    const Bitmap::Pixel pixel = shown.Row(y)[static_cast<std::size_t>(x)];
    // Pixels hold red in the lowest byte and FromHex wants it in the highest of three, so red and
    // blue change places: 0xff0000ff becomes 0xff0000.
    return Color::FromHex((pixel & 255) << 16 | (pixel & 0xff00) | (pixel >> 16 & 255));
  }
  Color Middle() { return ColorAt({0.5f, 0.5f}); }

  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(270, 600);
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
};

TEST_F(DrawingTest, WhatIsHiddenCanBePreparedSoThatNothingIsLeftToDoWhenItComes) {
  Canvas& canvas = AddCanvas();
  canvas.SetEnabled(false);  // it has never had a size
  Object& popup = canvas.Owner().AddChild("Popup");
  popup.SetActive(false);
  popup.SetPlacement({.part = {1, 1}});
  popup.AddChild("Panel").Add<Image>().SetPicture("panel");
  popup.Child("Panel")->SetPlacement({.part = {0.9f, 0.4f}});
  Text& title = popup.AddChild("Title").Add<Text>();
  title.SetText("Sorry!");
  title.SetOutline(Blue);

  drawing.SetPreparing(true);
  Workers workers(1);
  std::latch may_begin(1);
  workers.Run([&] { may_begin.wait(); });
  const Task<> first = Drawing::Prepare(popup);
  // Prepare first waits for the next frame, and none has run yet.
  EXPECT_FALSE(first.IsCompleted());
  may_begin.count_down();
  Testing::Wait(first, main.loop);
  canvas.SetEnabled(true);
  main.Frame();
  const Task<> again = Drawing::Prepare(popup);
  // Prepare waits for one frame in any case. That it is done by then shows that the first time
  // left nothing to finish.
  main.Frame();
  EXPECT_TRUE(again.IsCompleted());
}

TEST_F(DrawingTest, PicturesThatNobodyShowsAnyMoreAreFreed) {
  Object& scene = stage.Root().AddChild("Scene");
  scene.Add<Image>().SetPicture("panel");
  // Held weakly, since a shared pointer here would itself keep the picture alive.
  const std::weak_ptr<Picture> picture = Drawing::GetPicture("panel");
  Drawing::FreeUnusedPictures();
  // Draw frees once the frame count is more than one beyond that of the request, so three frames
  // are enough. The image still holds the picture here, which has to survive.
  for (int i = 0; i < 3; ++i) main.Frame();
  EXPECT_FALSE(picture.expired());
  scene.DestroyNow();
  Drawing::FreeUnusedPictures();
  for (int i = 0; i < 3; ++i) main.Frame();
  EXPECT_TRUE(picture.expired());
}

TEST_F(DrawingTest, ATextWithAKeyFollowsTheLanguageUntilItIsGivenOtherWords) {
  const Testing::TemporaryAssets assets;
  assets.Write("texts/English.txt", "[Popups]\nok = OK");
  assets.Write("texts/Deutsch.txt", "[Popups]\nok = Gut");
  assets.Write("layouts/Caption.xml", "<Text text='{Popups/ok}'/>");
  Texts texts;
  const MakeCurrent<Texts> current_texts(texts);
  Text& text = *Template("Caption").Make(AddCanvas().Owner()).Get<Text>();
  EXPECT_EQ(text.GetText(), "OK");
  texts.SetLanguage("Deutsch");
  EXPECT_EQ(text.GetText(), "Gut");
  // Plain words end the tie to the key, so going back to English must not bring `OK` back.
  text.SetText("1,250");
  texts.SetLanguage("English");
  EXPECT_EQ(text.GetText(), "1,250");
}

TEST_F(DrawingTest, ALongTitleGetsSmallerAndKeepsToItsLine) {
  const Testing::TemporaryAssets assets;
  assets.Write("layouts/Title.xml", R"(
    <Canvas><Text font="title" font-size="68" smallest-size="34" size="620 80"/></Canvas>)");
  Text& title = *stage.LoadScene("Title")->Children()[0]->Get<Text>();
  for (const std::string words : {"TIME FOR AN UPDATE", "OUR TERMS HAVE CHANGED"}) {
    title.SetText(words);
    // Equal heights of the caret before the first and after the last character mean that the words
    // were not broken into lines.
    EXPECT_EQ(title.CaretPlace(0).y, title.CaretPlace(words.size()).y) << words;
  }
}

TEST_F(DrawingTest, DrawsLayersThenOrdersThenTheTree) {
  Object& world = stage.Root();
  Image& first = AddImage(world, {}, {2, 2}, Red);
  Image& second = AddImage(world, {}, {2, 2}, Green);
  // With the same sorting, the later object in the tree lies on top. Below, order 1 beats order 0,
  // and a higher layer beats a higher order, even at -5.
  EXPECT_EQ(Middle(), Green);

  first.SetSorting(Sorting{SortingLayer::Default, 1});
  EXPECT_EQ(Middle(), Red);

  second.SetSorting(Sorting{SortingLayer::Items, -5});
  EXPECT_EQ(Middle(), Green);

  Canvas& canvas = AddCanvas();
  AddImage(canvas.Owner(), {}, {100, 100}, Blue);
  EXPECT_EQ(Middle(), Green);
  canvas.SetSorting(Sorting{SortingLayer::UI});
  EXPECT_EQ(Middle(), Blue);
}

TEST_F(DrawingTest, PaintsFewerPixelsWithEverythingInItsPlace) {
  // In canvas units from the lower left it spans 560 to 1060 across and 1250 to 2350 upwards. The
  // first sample is at {972, 2160}, inside, and the second at {432, 2160}, to the left of it.
  Image& image = AddImage(AddCanvas().Owner(), {270, 600}, {500, 1100}, Green);
  const auto expect_pixels = [this](int width) {
    EXPECT_EQ(Shown().Width(), width);
    EXPECT_EQ(ColorAt({0.9f, 0.9f}), Green);
    EXPECT_NE(ColorAt({0.4f, 0.9f}), Green);
  };
  expect_pixels(270);
  screen.SetResolution(0.5f);
  EXPECT_EQ(screen.Size(), Vector2(135, 300));
  expect_pixels(135);
  screen.SetRenderScale(0.72f);
  EXPECT_EQ(screen.Size(), Vector2(135, 300));
  // 135 times 0.72 is 97.2. The size that the stage goes by stays 135.
  expect_pixels(97);
  image.SetColor(Blue);
  main.Frame();
  const Bitmap window = screen.Capture();
  EXPECT_EQ(window.Width(), 270);
  EXPECT_EQ(ColorAt({0.9f, 0.9f}, window), Blue);
}

TEST_F(DrawingTest, KeepsASortingGroupTogether) {
  Object& stone = stage.Root().AddChild("Stone");
  SortingGroup& group = stone.Add<SortingGroup>();
  // Its high sorting counts inside the group alone: it puts Red above Green, but Blue still covers
  // both until the group itself is raised.
  AddImage(stone, {}, {2, 2}, Red).SetSorting(Sorting{SortingLayer::Top, 100});
  AddImage(stone, {}, {2, 2}, Green);
  AddImage(stage.Root(), {}, {2, 2}, Blue).SetSorting(Sorting{SortingLayer::Items});
  EXPECT_EQ(Middle(), Blue);

  group.SetSorting({SortingLayer::Items, 1});
  EXPECT_EQ(Middle(), Red);
}

TEST_F(DrawingTest, GivesPartOfACanvasAPlaceOfItsOwn) {
  Canvas& canvas = AddCanvas();
  Object& part = Add(canvas.Owner(), {}, {100, 100});
  Canvas& lifted = part.Add<Canvas>();
  AddImage(part, {}, {100, 100}, Green);
  AddImage(canvas.Owner(), {}, {100, 100}, Red);
  // The inner canvas takes over the outer sorting, so Red wins as the later sibling.
  EXPECT_EQ(Middle(), Red);
  lifted.SetSorting(Sorting{SortingLayer::Top, 50});
  EXPECT_EQ(Middle(), Green);
  EXPECT_EQ(part.Size(), Vector2(100, 100));
}

TEST_F(DrawingTest, ACanvasMovesThePictureBesideItToo) {
  const Testing::TemporaryAssets assets;
  assets.Write("layouts/Button.xml",
               R"(<Image with="Canvas" layer="UI" order="1" color="#00FF00" size="100 100"/>)");
  Object& button = Template("Button").Make(AddCanvas().Owner());
  AddImage(*button.Parent(), {}, {100, 100}, Red).SetSorting(Sorting{SortingLayer::UI, 2});
  EXPECT_EQ(Middle(), Red);
  // Gather applies a canvas before it adds the graphics of the same object, so the image follows:
  // 1 lies below Red's 2, and 3 above it.
  button.Get<Canvas>()->SetSorting(Sorting{SortingLayer::UI, 3});
  EXPECT_EQ(Middle(), Green);
}

TEST_F(DrawingTest, FitsACanvasToTheScreenWhateverTheCameraSees) {
  Object& eye = stage.Root().AddChild("Camera");
  Camera& camera = eye.Add<Camera>();
  Canvas& canvas = AddCanvas();
  // Reaches from below the canvas up to 720 of 2400, which is 0.3 of the height; the samples at
  // 0.29 and 0.31 lie on either side.
  AddImage(canvas.Owner(), {0, -960}, {1080, 960}, Red);
  main.Frame();
  EXPECT_EQ(canvas.Owner().Size(), Vector2(1080, 2400));

  eye.SetPosition({30, -7});
  camera.SetShows({10, 24.36f});
  EXPECT_EQ(ColorAt({0.01f, 0.11f}), Red);
  EXPECT_EQ(ColorAt({0.99f, 0.29f}), Red);
  EXPECT_EQ(ColorAt({0.5f, 0.31f}), Color(0, 0, 0));

  const Vector2 corner = camera.ToWorld({0, 600});
  // Height is the tighter side, with 600 / 24.36 pixels in a unit against 270 / 10, so exactly
  // 24.36 units of it are seen. Half is 12.18, and half the width follows from the screen's shape
  // as 5.481.
  EXPECT_NEAR(corner.x, 30 - 12.18f * 270 / 600, 0.001f);
  EXPECT_NEAR(corner.y, -7 + 12.18f, 0.001f);

  // A thing of the world that flies to a place of the canvas arrives where that is seen.
  Object& target = Add(canvas.Owner(), {400, 1000}, {});
  AddImage(stage.Root(), target.Position(), {1, 1}, Blue).SetSorting(Sorting{SortingLayer::Top});
  EXPECT_EQ(ColorAt({940.0f / 1080, 2200.0f / 2400}), Blue);
}

TEST(View, IsWholeOnAScreenOfAnyShape) {
  const View view{.center = {1, 2}, .shows = {4, 8}, .background = {}};
  // {-1, 6} is the upper left corner of what has to be seen. At 100 pixels in a unit, the 200
  // pixels left over in one direction are split evenly, which moves it by 100.
  const auto corner = [&](Vector2 screen) { return view.ToPixels(screen) * Vector2{-1, 6}; };
  EXPECT_EQ(corner({400, 800}), Vector2(0, 0));
  EXPECT_EQ(corner({400, 1000}), Vector2(0, 100));
  EXPECT_EQ(corner({600, 800}), Vector2(100, 0));
}

TEST_F(DrawingTest, ShowsAndTouchesNothingBeyondAClip) {
  const auto check = [this](Object& parent, float unit) {
    Object& frame = Add(parent, {}, Vector2{400, 400} * unit);
    frame.Add<Clip>();
    // The frame spans -200 to 200 upwards and the inner clip 100 to 300, so the stone shows from
    // 100 to 200 alone. The three points beyond lie above the frame, below the inner clip and to
    // the right of both.
    Object& inner = Add(frame, Vector2{0, 200} * unit, Vector2{400, 200} * unit);
    inner.Add<Clip>();
    Image& stone = AddImage(inner, {}, Vector2{1000, 1000} * unit, Red);
    AddImage(parent, Vector2{0, -400} * unit, Vector2{1000, 100} * unit, Green);
    const Vector2 middle = screen.Size() * 0.5f;
    const auto touched = [&](float x, float y) {
      return drawing.TouchedAt(middle + Vector2{x, y} / 4) == &stone;
    };

    EXPECT_EQ(ColorAt({0.5f, 0.5f + 150.0f / 2400}), Red);
    EXPECT_TRUE(touched(0, 150));
    for (const Vector2 beyond : {Vector2{0, 250}, Vector2{0, 50}, Vector2{250, 150}}) {
      EXPECT_EQ(ColorAt(Vector2{0.5f, 0.5f} + beyond / Vector2{1080, 2400}), Color(0, 0, 0));
      EXPECT_FALSE(touched(beyond.x, beyond.y));
    }
    EXPECT_EQ(ColorAt({0.1f, 0.5f - 400.0f / 2400}), Green);
    // The clips now have nothing in common, so the whole inner branch is left out.
    inner.SetLocalPosition(Vector2{0, 400} * unit);
    main.Frame();
    EXPECT_FALSE(touched(0, 150));
    inner.Get<Clip>()->SetEnabled(false);
    EXPECT_EQ(ColorAt({0.5f, 0.5f}), Red);
    frame.DestroyNow();
  };
  check(AddCanvas().Owner(), 1);
  // In the world a unit is as large as 100 canvas units here.
  check(stage.Root(), 0.01f);
}

TEST_F(DrawingTest, AClipThatIsTurnedHidesNothingOfItsOwn) {
  Object& frame = Add(AddCanvas().Owner(), {}, {400, 400});
  frame.Add<Clip>();
  AddImage(frame, {}, {400, 400}, Red);
  frame.SetRotation(45);
  EXPECT_EQ(ColorAt({0.5f, 0.5f}), Red);
  // Half the diagonal of the frame is about 283, so 270 lies in its corner. The clip is the
  // upright rectangle around the turned frame; one of the unturned size would end at 200.
  EXPECT_EQ(ColorAt({0.5f + 270.0f / 1080, 0.5f}), Red);
}

TEST_F(DrawingTest, WhatFliesInStartsJustOutsideTheScreen) {
  Object& eye = stage.Root().AddChild("Eye");
  eye.Add<Camera>();
  eye.SetPosition({1, -2});
  Object& badge = AddImage(AddCanvas().Owner(), {100, -300}, {700, 300}, Red).Owner();
  badge.SetRotation(30);
  Object& stone = stage.Root().AddChild("Stone");
  stone.Add<Sprite>().SetPicture("stone_red");
  stone.SetScale(3);
  badge.SetActive(false);
  stone.SetActive(false);
  const Bitmap nothing = Shown();
  for (Object* object : {&badge, &stone}) {
    object->SetActive(true);
    const Vector2 place = object->Position();
    for (const Vector2 edge : {Vector2{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
      // Outside keeps the position along the edge, so each edge has to start from the same place.
      object->SetPosition(place);
      const Vector2 outside = Drawing::Outside(*object, edge);
      object->SetPosition(outside);
      EXPECT_EQ(Shown(), nothing) << object->Name() << edge.x << edge.y;
      // Half a unit back towards the screen must show something, or the place was further out than
      // needed.
      object->SetPosition(outside - edge * 0.5f);
      EXPECT_NE(Shown(), nothing) << object->Name() << edge.x << edge.y;
    }
    object->SetActive(false);
  }
}

TEST_F(DrawingTest, KeepsClearOfWhatCoversTheScreen) {
  Canvas& canvas = AddCanvas();
  Object& safe = canvas.Owner().AddChild("Safe");
  safe.Add<SafeArea>();
  main.Frame();
  EXPECT_EQ(safe.Size(), Vector2(1080, 2400));
  screen.SetSafeArea({{0, 10}, {270, 540}});
  main.Frame();
  // 540 pixels are 2160 canvas units. The middle of the area is at pixel 280 instead of 300, and
  // 20 pixels lower are 80 units.
  EXPECT_EQ(safe.Size(), Vector2(1080, 2160));
  EXPECT_NEAR(safe.LocalPosition().y, -80, 0.01f);
}

TEST_F(DrawingTest, AnAreaMayBeSafeInOneDirectionAlone) {
  const Testing::TemporaryAssets assets;
  assets.Write("layouts/Bar.xml", R"(<Canvas><SafeArea upright="false" logging="true"/></Canvas>)");
  const Testing::ConsoleTexts messages;
  screen.SetSafeArea({{27, 10}, {243, 540}});
  const Object& bar = *stage.LoadScene("Bar")->Children()[0];
  main.Frame();
  // The second frame must not write the message again.
  main.Frame();
  EXPECT_EQ(bar.Size(), Vector2(972, 2400));
  EXPECT_THAT(messages, testing::ElementsAre("New safe area applied to SafeArea: x=27, y=0, w=243, "
                                             "h=600 on full extents w=270, h=600"));
}

TEST_F(DrawingTest, CoversAScreenOfAnyShapeWithoutStretching) {
  Ref<Object> background;
  // Makes the background in the middle of a frame, once, so its size has to be right in the very
  // frame in which it appears.
  const Handle change_of_scene = main.loop.On(FramePhase::Update, [&] {
    if (background) return;
    background = AddImage(AddCanvas().Owner(), {}, {540, 960}, Red).Owner();
    background->Add<Cover>();
  });
  main.Frame();
  EXPECT_EQ(background->Size(), Vector2(1350, 2400));
  main.Frame();
  EXPECT_EQ(background->Size(), Vector2(1350, 2400));
}

TEST_F(DrawingTest, ShowsAWholePictureInAPlaceOfAnyShape) {
  Testing::TemporaryAssets assets;
  assets.Write("layouts/Icon.xml", R"(<Object with="Cover" whole="true" size="100 50"/>)");
  Object& place = AddCanvas().Owner().AddChild("Place");
  const Object& icon = Template("Icon").Make(place);
  // The factors are 3 and 2 in the first room and 0.5 and 4 in the second; the smaller one
  // decides.
  for (const auto& [room, size] : std::initializer_list<std::pair<Vector2, Vector2>>{
           {{300, 100}, {200, 100}}, {{50, 200}, {50, 25}}}) {
    place.SetSize(room);
    main.Frame();
    EXPECT_EQ(icon.Size(), size);
  }
}

TEST_F(DrawingTest, FadesAndHidesWhatAGroupOrACanvasHolds) {
  Canvas& canvas = AddCanvas();
  CanvasGroup& group = canvas.Owner().Add<CanvasGroup>();
  Object& inner = canvas.Owner().AddChild("Inner");
  inner.Add<CanvasGroup>().SetAlpha(0.5f);
  AddImage(inner, {}, {100, 100}, Red);
  // Alphas of nested groups multiply: 0.5 alone, then 0.5 * 0.5.
  EXPECT_NEAR(Middle().red, 0.5f, 0.01f);
  group.SetAlpha(0.5f);
  EXPECT_NEAR(Middle().red, 0.25f, 0.01f);

  canvas.SetEnabled(false);
  EXPECT_EQ(Middle(), Color(0, 0, 0));
}

TEST_F(DrawingTest, FillsAnImageFromEitherSide) {
  Canvas& canvas = AddCanvas();
  Image& plain = AddImage(canvas.Owner(), {}, {1080, 200}, Red);
  plain.SetFillAmount(0.25f);
  EXPECT_EQ(ColorAt({0.2f, 0.5f}), Red);
  EXPECT_EQ(ColorAt({0.3f, 0.5f}), Color(0, 0, 0));
  plain.SetFillFrom(Image::Side::Right);
  EXPECT_EQ(ColorAt({0.7f, 0.5f}), Color(0, 0, 0));
  EXPECT_EQ(ColorAt({0.8f, 0.5f}), Red);

  // A meter keeps its round ends.
  plain.SetFillFrom(Image::Side::Left);
  plain.SetPicture("meter_fill_red");
  plain.SetColor({});
  // One percent of 1080 would be 10.8 units, yet the meter still shows at 100 and has ended by
  // 210.
  plain.SetFillAmount(0.01f);
  EXPECT_GT(ColorAt({100.0f / 1080, 0.5f}).red, 0.5f);
  EXPECT_EQ(ColorAt({210.0f / 1080, 0.5f}), Color(0, 0, 0));
  plain.SetFillAmount(0);
  EXPECT_EQ(ColorAt({100.0f / 1080, 0.5f}), Color(0, 0, 0));
}

TEST_F(DrawingTest, GivesATouchToWhatLiesOnTop) {
  Canvas& canvas = AddCanvas();
  Image& lower = AddImage(canvas.Owner(), {}, {400, 400}, Red);
  // Turned by 45 degrees, it reaches about 141 from its middle at 100, so from -41 to 241 along
  // the axis. That takes in -30, outside the unturned square, and loses {10, 90}, which lay inside
  // that.
  Image& upper = AddImage(canvas.Owner(), {100, 0}, {200, 200}, Green);
  upper.Owner().SetRotation(45);
  main.Frame();

  const Vector2 middle = screen.Size() * 0.5f;
  const auto at = [&](float x, float y) { return drawing.TouchedAt(middle + Vector2{x, y} / 4); };
  EXPECT_EQ(at(100, 0), &upper);
  EXPECT_EQ(at(-30, 0), &upper);
  EXPECT_EQ(at(10, 90), &lower);
  EXPECT_EQ(at(300, 0), nullptr);

  upper.SetTouchable(false);
  main.Frame();
  EXPECT_EQ(at(100, 0), &lower);
  canvas.SetTouchable(false);
  main.Frame();
  EXPECT_EQ(at(100, 0), nullptr);
  canvas.SetTouchable(true);
  canvas.Owner().Add<CanvasGroup>().SetTouchable(false);
  // This inner group allows touches, but one refusal among the parents is enough.
  lower.Owner().Add<CanvasGroup>();
  main.Frame();
  EXPECT_EQ(at(-100, 0), nullptr);
  canvas.Owner().Get<CanvasGroup>()->SetTouchable(true);
  main.Frame();
  // No frame follows, so the list still has an entry for the image; the reference in it has become
  // empty and is passed over.
  lower.Owner().DestroyNow();
  EXPECT_EQ(at(-100, 0), nullptr);
}

/// A small scene in which everything moves.
class MovingScene {
 public:
  explicit MovingScene(Object& root) {
    Canvas& canvas = root.AddChild("Canvas").Add<Canvas>();
    canvas.Owner().Add<Image>().SetPicture("bg_lobby");
    for (const char* name : {"stone_red", "stone_blue", "power_super"}) {
      Object& stone = root.AddChild(name);
      stone.Add<Sprite>().SetPicture(name);
      _stones.push_back(&stone);
    }
    _score = &canvas.Owner().AddChild("Score").Add<Text>();
    _score->SetStyle({.font = Font::Title, .size = 84});
    _score->SetOutline(Blue);
  }

  void Step(int frame) {
    // Everything depends on the frame number alone and nothing adds up, so the same script gives
    // the same scene. Each further stone is two frames ahead of the one before.
    float way = static_cast<float>(frame);
    for (Object* stone : _stones) {
      stone->SetRotation(way * 7);
      stone->SetPosition({std::cos(way) * 3, way * 0.1f});
      stone->SetScale(0.5f + way * 0.02f);
      way += 2;
    }
    _score->SetText(std::to_string(frame * 170));
  }

 private:
  std::vector<Object*> _stones;
  Text* _score;
};

TEST_F(DrawingTest, ShowsTheSamePicturesForTheSameScript) {
  const auto play = [this] {
    MovingScene scene(stage.Root());
    std::vector<Bitmap> shown;
    for (int frame = 0; frame < 40; ++frame) {
      scene.Step(frame);
      // Captures frames 0, 13, 26 and 39.
      if (frame % 13 == 0) {
        shown.push_back(Shown());
      } else {
        main.Frame();
      }
    }
    while (!stage.Root().Children().empty()) stage.Root().Children().front()->DestroyNow();
    return shown;
  };
  const auto first = play();
  // Guards against comparing pictures in which nothing moves.
  EXPECT_FALSE(first[0] == first[1]);
  EXPECT_TRUE(first == play());
}

TEST_F(DrawingTest, NeedsNoMemoryForAFrameInWhichThingsOnlyMoveAndSwell) {
  MovingScene scene(stage.Root());
  scene.Step(1);
  Object& stone = *stage.Root().Child("stone_red");
  // Lets lists and buffers grow to the size they need before the count begins.
  for (int i = 0; i < 3; ++i) main.Frame();
  const std::size_t before = Testing::Allocations();
  for (int i = 0; i < 10; ++i) {
    stone.SetScale(0.3f * static_cast<float>(i));
    main.Frame();
  }
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
}  // namespace Engine
