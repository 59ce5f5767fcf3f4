/*
 * Computes punches and shakes as a row of turning points with smooth moves between them. The
 * constructors fix the number of swings and, for a shake, a seed; after that an offset depends
 * only on the progress.
 */
#include "engine/stage/geometry/vibration.h"

#include <algorithm>
#include <cmath>

#include "engine/runtime/random.h"

namespace Engine {

namespace {

int CountSwings(Seconds duration, float per_second) {
  // At least 2, so that one turning point lies away from rest and `_swings - 1` can be a divisor.
  return std::max(2, static_cast<int>(std::lround(duration.count() * per_second)));
}

}  // namespace

Vibration::Vibration(Vector2 strength, Seconds duration, const PunchStyle& style)
    : _strength(strength),
      _swings(CountSwings(duration, style.swings_per_second)),
      _elasticity(style.elasticity) {}

Vibration::Vibration(Vector2 strength, Seconds duration, const ShakeStyle& style)
    : _strength(strength),
      _swings(CountSwings(duration, style.swings_per_second)),
      _randomness(style.randomness),
      _fades_out(style.fades_out),
      _seed(static_cast<std::uint64_t>(Random::ForLooks().Unit() * 0x1p53)) {}

Vector2 Vibration::operator()(float progress) const {
  const float swing = std::clamp(progress, 0.0f, 1.0f) * static_cast<float>(_swings);
  // At progress 1 this stays on the last swing, with `part` 1, which ends at rest.
  const int index = std::min(static_cast<int>(swing), _swings - 1);
  const float part = swing - static_cast<float>(index);
  // The weight has no speed at 0 and 1, so the motion halts briefly at each turning point.
  return Lerp(TurningPoint(index), TurningPoint(index + 1), part * part * (3 - 2 * part));
}

Vector2 Vibration::TurningPoint(int index) const {
  if (index == 0 || index == _swings) return {};
  // Falls from 1 at the first turning point to 1 / (`_swings` - 1) at the last before rest. With 5
  // swings and an elasticity of 0.5, the second gets 3/4 × -0.5 = -0.375 of the strength.
  const float left = static_cast<float>(_swings - index) / static_cast<float>(_swings - 1);
  const float way = (index % 2 == 1 ? 1 : -_elasticity) * (_fades_out ? left : 1);
  if (_randomness == 0) return _strength * way;

  // Seed plus index gives each turning point its own draw, without any state kept between calls.
  const auto number = _seed + static_cast<std::uint64_t>(index);
  const float chance = static_cast<float>(Random(number).Unit()) * 2 - 1;
  return Affine::Make({}, chance * _randomness, {1, 1}) * (_strength * way);
}

}  // namespace Engine
