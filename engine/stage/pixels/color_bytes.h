/*
 * Turns a colour of fractions into SDL's bytes, clamping each part to 0 to 1 and rounding it, so
 * that 0.5 becomes 128.
 */
#pragma once

#include <SDL.h>
#include <algorithm>
#include <cstdint>

#include "engine/stage/geometry/color.h"

namespace Engine {

constexpr SDL_Color ToBytes(const Color& color) {
  constexpr auto Byte = [](float part) {
    return static_cast<std::uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f);
  };
  return {Byte(color.red), Byte(color.green), Byte(color.blue), Byte(color.alpha)};
}

}  // namespace Engine
