#pragma once

#include <gtest/gtest.h>
#include <string>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/touch/stepped_stage_fixture.h"

namespace Testing {

/// For tests of touches: a canvas of one unit a pixel, and fingers on it.
class TouchTest : public testing::Test, protected SteppedStage {
 protected:
  void Run(int frames = 1) {
    for (int i = 0; i < frames; ++i) main.Frame();
  }

  void Tap(Engine::Vector2 position) {
    touches.Begin(0, position);
    touches.End(0, position);
    Run(2);
  }

  /// In steps of one frame; the finger stays down.
  void Drag(Engine::Vector2 from, Engine::Vector2 to, int frames = 10) {
    touches.Begin(0, from);
    Run();
    for (int i = 1; i <= frames; ++i) {
      touches.Move(0, Lerp(from, to, static_cast<float>(i) / static_cast<float>(frames)));
      Run();
    }
  }

  Engine::Object& Add(Engine::Object& parent, std::string name, Engine::Vector2 size) {
    Engine::Object& object = parent.AddChild(std::move(name));
    object.SetSize(size);
    return object;
  }

  Engine::Object& canvas = stage.Root().AddChild("Canvas").Add<Engine::Canvas>().Owner();
};

}  // namespace Testing
