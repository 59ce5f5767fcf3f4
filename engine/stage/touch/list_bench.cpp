// A list of any length scrolls at the same cost.

#include <benchmark/benchmark.h>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/list.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

// Times one frame of a scrolling list, with row counts from ten to a hundred thousand. The rows do
// nothing when they are shown, so what counts is the list's own work of finding, returning and
// placing them.
void ScrollingFrame(benchmark::State& state) {
  Testing::SteppedLoop main;
  Screen screen = Screen::InMemory(1080, 1920);
  Touches touches(main.loop);
  Tweens tweens(main.loop);
  Drawing drawing(main.loop, screen);
  Stage stage(main.loop);
  Object& object = stage.Root().AddChild("Canvas").Add<Canvas>().Owner().AddChild("List");
  object.SetSize({920, 1200});
  List& list = object.Add<List>();
  const Template row("QuietButton");
  for (int i = 0; i < state.range(0); ++i) list.Add<Object>(row, [](Object&) {});
  drawing.SetWatched(false);
  // Makes the first rows before the clock runs, so that only scrolling is timed.
  main.Frame();

  Scroll& scroll = *object.Get<Scroll>();
  for (auto _ : state) {
    const float next = scroll.Position() + 30;
    // Moves on by 30 units per frame and starts over at the end, so the position stays in range
    // however many rounds are run.
    scroll.JumpTo(next < scroll.LastPosition() ? next : 0);
    main.Frame();
  }
}
// Times that hardly differ between these counts show that the cost doesn't depend on the length.
BENCHMARK(ScrollingFrame)->Arg(10)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
