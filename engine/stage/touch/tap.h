#pragma once

#include <string_view>

#include "engine/stage/graphics/camera.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"
#include "engine/stage/touch/touches.h"

/// Fingers without a hand: for tests, and for a game that plays by itself.
namespace Engine {

/// Where a finger meets a place in the world, as touches count.
inline Vector2 PixelOf(Vector2 place) {
  const Vector2 screen = Screen::Current().Size();
  const Vector2 pixel = Camera::MainView().ToPixels(screen) * place;
  return {pixel.x, screen.y - pixel.y};
}

/// Between two places in the world.
inline void Swipe(Vector2 from, Vector2 to) {
  Touches::Current().Begin(0, PixelOf(from));
  Touches::Current().Move(0, PixelOf(to));
  Touches::Current().End(0, PixelOf(to));
}

inline void Tap(const Object& object) {
  Touches::Current().Begin(0, PixelOf(object.Position()));
  Touches::Current().End(0, PixelOf(object.Position()));
}

/// What a finger would touch now at its middle, and has this name; in "Several/Buy", it lies in
/// something called "Several". Of more than one, `number` chooses, from 1 on, in the order of the
/// layout. Null when there is none.
const Object* Touchable(std::string_view path, int number = 1);

}  // namespace Engine

namespace Testing {

using Engine::PixelOf;
using Engine::Tap;

}  // namespace Testing
