#include "game/shell/systems/shown_counter.h"

#include <algorithm>
#include <utility>

namespace Glintara::Systems {

void ShownCounter::Start(std::int64_t shown, std::int64_t target) {
  _shown = shown;
  SetTarget(target);
}

void ShownCounter::ChangeTo(std::int64_t target) {
  const bool has_landed = std::exchange(_has_landed_early, false);
  Start(has_landed ? target : std::min(_shown, target), target);
}

void ShownCounter::SetTarget(std::int64_t target) {
  _target = target;
  _increase = target - _shown;
  _landed = 0;
}

bool ShownCounter::Land() {
  if (_shown == _target) {
    _has_landed_early = true;
    return false;
  }
  ++_landed;
  const float left = 1.0f - static_cast<float>(_landed) / EmissionCount;
  _shown = _target - static_cast<std::int64_t>(left * static_cast<float>(_increase));
  return true;
}

}  // namespace Glintara::Systems
