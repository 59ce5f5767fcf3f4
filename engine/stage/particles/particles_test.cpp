/*
 * Checks particles by what they leave on an in-memory screen and by how often arrivals are told. A
 * stepped loop hands out game time in exact portions, so each expected place can be worked out by
 * hand. The fixture holds one component directly in the world and one on a canvas, and reads the
 * screen back as the rectangle around everything white. One unit of the world is 100 units of the
 * canvas, or 50 pixels. Two tests count allocations instead of looking at pixels.
 */
#include "engine/stage/particles/particles.h"

#include <gtest/gtest.h>
#include <string>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/stage.h"
#include "testing/allocations.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class ParticlesTest : public testing::Test {
 protected:
  ParticlesTest() {
    assets.Write("pictures/square.svg",
                 R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"
                         viewBox="0 0 40 40"><path fill="#fff" d="M0 0h40v40H0z"/></svg>)");
    main.Frame(0s);  // the canvas finds its place
  }

  void Run(Seconds frame, int frames = 1) {
    for (int i = 0; i < frames; ++i) main.Frame(frame);
  }

  /// The part of the screen that is white, in units of a canvas, after a frame without time.
  Rect Lit() {
    // Declared before the handle, and so destroyed after it, because the callback writes here. The
    // capture happens within the frame below.
    std::optional<Bitmap> shown;
    const Handle end = main.loop.On(FramePhase::EndOfFrame, [&] { shown = screen.Capture(); });
    main.Frame(0s);
    SDL_Rect lit{};
    for (int y = 0; y < shown->Height(); ++y) {
      for (int x = 0; x < shown->Width(); ++x) {
        const SDL_Rect pixel{x, y, 1, 1};
        // The lowest byte is red, which stands for white here; a pixel counts from about half
        // brightness on.
        if ((shown->Row(y)[static_cast<std::size_t>(x)] & 255) > 127) {
          // SDL ignores an empty rectangle in a union, so the first white pixel isn't joined to
          // the corner of the screen.
          SDL_UnionRect(&lit, &pixel, &lit);
        }
      }
    }
    // The middle of the screen becomes the origin, y turns upwards, and a pixel becomes two units.
    // When nothing is white the size is zero, but the position is then that of the screen's
    // corner, so only the size is worth comparing.
    const Vector2 size{static_cast<float>(lit.w), static_cast<float>(lit.h)};
    const Vector2 lower_left{static_cast<float>(lit.x - 270),
                             static_cast<float>(480 - lit.y - lit.h)};
    return {lower_left * 2, size * 2};
  }

  // The order counts: the drawing and the stage are built from the loop and the screen above them,
  // and are destroyed before them.
  Testing::TemporaryAssets assets;
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(540, 960);
  Drawing drawing{main.loop, screen};
  Stage stage{main.loop};
  Object& canvas = stage.Root().AddChild("Canvas").Add<Canvas>().Owner();
  Particles& world = stage.Root().AddChild("World").Add<Particles>();
  Particles& overlay = canvas.AddChild("Overlay").Add<Particles>();
};

TEST_F(ParticlesTest, FlyGrowAndEndAsTheirStyleSaysInTheWorldAndOnCanvases) {
  const ParticleStyle right{.picture = "square",
                            .life = 1s,
                            .size = 40,
                            .end_size = 80,
                            .direction = 0,
                            .distance = 200,
                            .pace = Ease::Linear,
                            .fall = 400,
                            .detour = {30, 0}};
  for (Particles* particles : {&world, &overlay}) {
    particles->Emit(Vector2{1, 2}, right);
    EXPECT_EQ(Lit(), (Rect{{80, 180}, {40, 40}}));
    Run(500ms);
    // Halfway, the centre is at x = 100 + 100 + 30, with the detour at its full width, and at y =
    // 200 - 400 * 0.5 * 0.5 = 100. The size is midway between 40 and 80, hence a corner at (200,
    // 70).
    EXPECT_EQ(Lit(), (Rect{{200, 70}, {60, 60}}));
    Run(500ms);
    EXPECT_EQ(Lit().size, Vector2());
  }
}

// The particle itself has no size, so that only its trail is seen. After 0.1 s it has gone 20
// units, and the trail is that long; after 0.5 s it is at x = 200, and the trail reaches back 60
// units to 140. The square picture keeps its shape, so the trail's width grows with its length.
TEST_F(ParticlesTest, ATrailGrowsFromTheStartToItsLength) {
  world.Emit(Vector2{1, 2}, {.picture = "square",
                             .life = 1s,
                             .size = 0,
                             .end_size = 0,
                             .direction = 0,
                             .distance = 200,
                             .pace = Ease::Linear,
                             .trail = {.picture = "square", .length = 60, .color = {}}});
  Run(100ms);
  EXPECT_EQ(Lit(), (Rect{{100, 190}, {20, 20}}));
  Run(400ms);
  EXPECT_EQ(Lit(), (Rect{{140, 170}, {60, 60}}));
}

TEST_F(ParticlesTest, SwingAtTheSamePaceHoweverLongTheyLive) {
  world.Emit(Vector2{1, 2},
             {.picture = "square", .count = 8, .life = 2500ms, .size = 40, .sway = 300});
  // The eight are well apart after 0.3125 s, a quarter of 1.25 s, and together again when 1.25 s
  // have passed.
  Run(312500us);
  EXPECT_GT(Lit().size.x, 60);
  Run(937500us);
  EXPECT_NEAR(Lit().size.x, 40, 4);
}

TEST_F(ParticlesTest, FlightsFollowTheirTargetAndTellOfEachArrival) {
  Object& score = canvas.AddChild("Score");
  score.SetPosition({-2, 0});
  int arrived = 0;
  const ParticleStyle point{.picture = "square", .count = 4, .over = 400ms, .life = 1s, .size = 40};
  world.Fly({0, 0}, score, point, [&] {
    // The next one begins where this one ends, and takes no time.
    world.Fly(score.Position(), score, {.picture = "square", .life = 0s}, [&] { arrived += 10; });
    ++arrived;
  });
  score.SetPosition({2, 4});
  Run(50ms, 10);
  // The first of the four is halfway to (200, 400), the target's place after its move, and ahead
  // of the others.
  EXPECT_EQ(Lit().Max(), (Vector2{100 + 20, 200 + 20}));
  EXPECT_EQ(arrived, 0);
  Run(50ms, 10);
  EXPECT_EQ(arrived, 1);
  // A flight begun during an arrival isn't finished in that same frame, even with no life at all;
  // it takes this further one.
  Run(50ms);
  EXPECT_EQ(arrived, 11);
  score.DestroyNow();
  Run(1s, 2);
  // Four arrivals count 1 each, and the four flights that they begin count 10 each.
  EXPECT_EQ(arrived, 44);
}

TEST_F(ParticlesTest, ThoseBornAfterTheirTargetHasGoneFlyWhereItWas) {
  Object& score = canvas.AddChild("Score");
  score.SetPosition({2, 4});
  int arrived = 0;
  // The name is a temporary string that is gone after this statement, while the second particle is
  // born only 200 ms later, when the target is gone too.
  world.Fly({0, 0}, score,
            {.picture = std::string("square"), .count = 2, .over = 400ms, .life = 1s, .size = 40},
            [&] { ++arrived; });
  Run(100ms);
  score.DestroyNow();
  Run(100ms, 10);
  // After 1.1 s the first has arrived, and the second, 0.9 s old, is at nine tenths of the way to
  // (200, 400).
  EXPECT_EQ(Lit().Center(), (Vector2{180, 360}));
  EXPECT_EQ(arrived, 1);
}

TEST_F(ParticlesTest, StreamsComeFromWhereTheirSourceIsUntilItIsHidden) {
  Object& rocket = stage.Root().AddChild("Rocket");
  world.Emit(rocket, {.picture = "square", .count = 10, .over = 1s, .life = 10s, .size = 40});
  for (int i = 1; i < 4; ++i) {
    rocket.SetPosition({static_cast<float>(i), 0});
    Run(100ms);
  }
  // One is born at the start and one after each move, so their centres are at x = 0, 100, 200 and
  // 300.
  EXPECT_EQ(Lit(), (Rect{{-20, -20}, {340, 40}}));
  rocket.SetActive(false);
  // A particle born from now on would show at y = 500 and stretch the rectangle.
  rocket.SetPosition({0, 5});
  Run(1s);
  EXPECT_EQ(Lit(), (Rect{{-20, -20}, {340, 40}}));
}

TEST_F(ParticlesTest, EndWithTheirSceneInTheMiddleOfAnArrival) {
  int arrived = 0;
  world.Fly({}, canvas, {.count = 3, .life = 1s}, [&] {
    ++arrived;
    // Destroys the component while it is telling of an arrival. The count has to stay at 1: the
    // other two flights end without a call.
    world.Owner().DestroyNow();
  });
  Run(600ms, 5);
  EXPECT_EQ(arrived, 1);
}

TEST_F(ParticlesTest, PicturesThatTheLayoutNamesAreReadyForTheFirstBurst) {
  assets.Write("layouts/Effects.xml", R"(<Particles pictures="square"/>)");
  auto& effects = *stage.LoadScene("Effects")->Get<Particles>();
  canvas.Add<Image>();  // the renderer prepares itself when there is something to draw
  main.Frame();
  Drawing::FreeUnusedPictures();  // the scene before this one has gone
  for (int i = 0; i < 3; ++i) main.Frame();
  // Counted only after the frames above, so that their own preparations aren't blamed on the
  // burst.
  const std::size_t before = Testing::Allocations();
  effects.Emit(Vector2{}, {.picture = "square"});
  main.Frame();
  EXPECT_LT(Testing::Allocations(), before + 10);  // lists grow, but nothing is rasterised
}

TEST_F(ParticlesTest, ABusyBoardNeedsNoMemory) {
  int arrived = 0;
  const auto blast = [&] {
    for (int i = 0; i < 64; ++i) {
      const Vector2 place{static_cast<float>(i % 8) - 4, static_cast<float>(i / 8) - 4};
      world.Emit(place, {.picture = "square", .count = 6, .distance = {70, 160}});
      overlay.Fly(place, canvas, {.picture = "square", .count = 2, .over = 100ms},
                  [&] { ++arrived; });
    }
    Run(Testing::SteppedLoop::FrameTime, 60);
  };
  // The first blast lets the lists grow to the size they need; the second has to manage with that.
  blast();
  const std::size_t before = Testing::Allocations();
  blast();
  EXPECT_EQ(Testing::Allocations(), before);
  // Two blasts of 64 places with two flights each.
  EXPECT_EQ(arrived, 256);
}

}  // namespace
}  // namespace Engine
