/*
 * Holds a colour as four floats and mixes or tints it part by part. Nothing is clamped, so a
 * `part` outside 0 to 1 in `Lerp` can lead out of the range of a colour.
 */
#pragma once

#include <cstdint>

#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// Each part from 0 to 1.
struct Color {
  float red = 1;
  float green = 1;
  float blue = 1;
  float alpha = 1;

  // Each shift brings one byte down to the lowest eight bits and the mask drops the others:
  // 0xFF8000 gives 1, 128/255 and 0. Bits above the lowest 24 are ignored.
  static constexpr Color FromHex(std::uint32_t rgb, float alpha = 1) {
    constexpr auto Part = [](std::uint32_t value) { return static_cast<float>(value & 255) / 255; };
    return {Part(rgb >> 16), Part(rgb >> 8), Part(rgb), alpha};
  }

  constexpr Color WithAlpha(float value) const { return {red, green, blue, value}; }

  friend constexpr bool operator==(const Color&, const Color&) = default;
  friend constexpr Color operator*(const Color& a, const Color& b) {
    return {a.red * b.red, a.green * b.green, a.blue * b.blue, a.alpha * b.alpha};
  }
};

constexpr Color Lerp(const Color& from, const Color& to, float part) {
  return {Lerp(from.red, to.red, part), Lerp(from.green, to.green, part),
          Lerp(from.blue, to.blue, part), Lerp(from.alpha, to.alpha, part)};
}

}  // namespace Engine
