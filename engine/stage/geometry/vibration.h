#pragma once

#include <cstdint>

#include "engine/runtime/clock.h"
#include "engine/stage/geometry/geometry.h"

namespace Engine {

struct PunchStyle {
  float swings_per_second = 10;
  /// How far it swings to the other side, from 0 (not at all) to 1 (as far as it was hit).
  float elasticity = 1;
};

struct ShakeStyle {
  float swings_per_second = 10;
  /// By how many degrees a swing may leave the line of the one before.
  float randomness = 90;
  bool fades_out = true;
};

/// Swings around a place of rest, from there and back to it.
class Vibration {
 public:
  Vibration(Vector2 strength, Seconds duration, const PunchStyle& style);
  Vibration(Vector2 strength, Seconds duration, const ShakeStyle& style);

  /// How far from the place of rest; `progress` runs from 0 to 1.
  Vector2 operator()(float progress) const;

 private:
  /// Where the swing turns back; the first and the last one are the place of rest.
  Vector2 TurningPoint(int index) const;

  Vector2 _strength;
  int _swings;
  float _elasticity = 1;
  float _randomness = 0;
  bool _fades_out = true;
  std::uint64_t _seed = 0;
};

}  // namespace Engine
