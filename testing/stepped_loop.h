#pragma once

#include "engine/runtime/clock.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/random.h"
#include "engine/storage/key_value_store.h"

namespace Testing {

/// A main loop whose time passes frame by frame, as the test says. What the program keeps between
/// launches is gone when the test ends.
struct SteppedLoop {
  static constexpr Engine::Seconds FrameTime{1.0 / 60};

  /// Runs the next frame, which comes after `time`.
  void Frame(Engine::Seconds time = FrameTime) {
    clock.Advance(time);
    loop.RunFrame();
  }

  void Run(Engine::Seconds time) {
    for (const auto end = clock.RealTime() + time; clock.RealTime() < end;) Frame();
  }

  Engine::KeyValueStore store;
  Engine::MakeCurrent<Engine::KeyValueStore> current_store{store};
  Engine::SteppedClock clock;
  Engine::Random random{1};
  Engine::FrameLoop loop{clock, random};
};

}  // namespace Testing
