/*
 * Measures what a frame costs while many endless tweens and sequences run, and what it costs to
 * make one tween and finish it. Both step a loop by hand and call `Frame` once per iteration; the
 * first prepares its tweens outside the measured loop.
 */
#include <benchmark/benchmark.h>

#include "engine/stage/objects/stage.h"
#include "engine/stage/tweens/tween.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

/// As many as a busy duel has: 300 stones that move, and 300 sequences.
void FrameOfTweens(benchmark::State& state) {
  Testing::SteppedLoop main;
  Tweens tweens(main.loop);
  Stage stage(main.loop);
  for (int i = 0; i < 300; ++i) {
    Object& stone = stage.Root().AddChild("Stone");
    Tween::Move(stone, {1, 1}, 1s).SetLoops(Tween::Endless, Loop::ThereAndBack);
    // A turn takes 1.2s, of which 1s is waiting, so in most frames these sequences move nothing.
    Sequence()
        .Append(Tween::Scale(stone, 1.2f, 100ms))
        .Append(Tween::Scale(stone, 1, 100ms))
        .Wait(1s)
        .SetLoops(Tween::Endless);
  }
  for (auto _ : state) main.Frame();
}
BENCHMARK(FrameOfTweens);

void StartAndEndATween(benchmark::State& state) {
  Testing::SteppedLoop main;
  Tweens tweens(main.loop);
  Stage stage(main.loop);
  Object& stone = stage.Root().AddChild("Stone");
  for (auto _ : state) {
    // Without duration the first step is also the last, so one frame starts and completes it.
    Tween::Move(stone, {1, 1}, 0s);
    main.Frame();
  }
}
BENCHMARK(StartAndEndATween);

}  // namespace
}  // namespace Engine
