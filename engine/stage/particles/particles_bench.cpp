/*
 * Measures what a frame costs while 528 particles are alive. A stage on an in-memory screen gets a
 * burst and a set of flights, and the timed loop then steps whole frames, so updating and drawing
 * are measured together.
 */
#include <benchmark/benchmark.h>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/particles/particles.h"
#include "testing/stepped_loop.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

/// As many as a large blast has: 400 shards, and 128 flights with trails.
void FrameOfParticles(benchmark::State& state) {
  Screen screen = Screen::InMemory(1080, 1920);
  Testing::SteppedLoop main;
  Drawing drawing(main.loop, screen);
  Stage stage(main.loop);
  Object& score = stage.Root().AddChild("Score");
  Particles& particles = stage.Root().AddChild("Particles").Add<Particles>();
  // A life of an hour keeps the particles from ending during the measurement, so that later frames
  // have as much to do as early ones.
  particles.Emit(Vector2{}, {.picture = "fx_shard_red",
                             .count = 400,
                             .life = 1h,
                             .size = {38, 64},
                             .distance = {70, 500},
                             .turn = 360});
  particles.Fly({4, 9}, score,
                {.picture = "fx_spark",
                 .count = 128,
                 .life = 1h,
                 .size = 84,
                 .distance = {70, 500},
                 .trail = {.picture = "fx_trail", .length = 190}});
  for (auto _ : state) main.Frame();
}
BENCHMARK(FrameOfParticles)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
