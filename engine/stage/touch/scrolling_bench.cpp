// What a frame costs while something is being dragged. 60 a second leave 16.7 ms for each.

#include <benchmark/benchmark.h>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/touch/list.h"
#include "engine/stage/touch/pages.h"
#include "engine/stage/touch/stepped_stage_fixture.h"

namespace Engine {
namespace {

struct OneScreen : Testing::SteppedStage {
  Object& Add(Vector2 size) {
    Object& object = canvas.AddChild("");
    object.SetSize(size);
    return object;
  }

  Object& canvas = stage.Root().AddChild("Canvas").Add<Canvas>().Owner();
};

/// The same for any number of rows. Nothing is painted, as that would hide the rest.
void ScrollingList(benchmark::State& state) {
  OneScreen shown;
  shown.drawing.SetWatched(false);
  Object& object = shown.Add({920, 1200});
  List& list = object.Add<List>();
  const Template row("QuietButton");
  for (int i = 0; i < state.range(0); ++i) list.Add<Object>(row, [](Object&) {});

  Scroll& scroll = *object.Get<Scroll>();
  for (auto _ : state) {
    const float next = scroll.Position() + 30;
    scroll.JumpTo(next < scroll.LastPosition() ? next : 0);
    shown.main.Frame();
  }
}
BENCHMARK(ScrollingList)->Arg(10)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

/// Five pages with a hundred buttons each, of which two are in view.
void TurningPages(benchmark::State& state) {
  OneScreen shown;
  Object& object = shown.Add({1080, 1920});
  const Template button("PrimaryButton");
  for (int i = 0; i < 5; ++i) {
    Object& page = object.AddChild("Page");
    page.SetPlacement(Placement::Between({0, 0}, {1, 1}));
    page.Add<Clip>();
    for (int j = 0; j < 100; ++j) button.Make(page);
  }
  Pages& pages = object.Add<Pages>();

  for (auto _ : state) {
    pages.TurnTo(pages.Page() == 0 ? 4 : 0);
    shown.main.Frame();
  }
}
BENCHMARK(TurningPages)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
