#pragma once

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tweens.h"
#include "testing/stepped_loop.h"

namespace Testing {

/// For tests and benchmarks: a stage with all that moves, touches and draws it. Its time passes
/// frame by frame.
struct SteppedStage {
  SteppedLoop main;
  Engine::Screen screen = Engine::Screen::InMemory(1080, 1920);
  Engine::Touches touches{main.loop};
  Engine::Tweens tweens{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  Engine::Stage stage{main.loop};
};

}  // namespace Testing
