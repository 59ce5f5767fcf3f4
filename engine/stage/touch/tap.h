#pragma once

#include "engine/stage/graphics/camera.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"

/// Fingers for tests.
namespace Testing {

/// Where a finger meets a place in the world, as touches count.
inline Engine::Vector2 PixelOf(Engine::Vector2 place) {
  const Engine::Vector2 screen = Engine::Screen::Current().Size();
  const Engine::Vector2 pixel = Engine::Camera::MainView().ToPixels(screen) * place;
  return {pixel.x, screen.y - pixel.y};
}

inline void Tap(const Engine::Object& object) {
  const Engine::Vector2 pixel = PixelOf(object.Position());
  Engine::Touches::Current().Begin(0, pixel);
  Engine::Touches::Current().End(0, pixel);
}

}  // namespace Testing
