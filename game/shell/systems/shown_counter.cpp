/*
 * Spreads a gain over ten landings, and keeps those that come before the gain is known so that
 * `ChangeTo` can make up for them.
 */
#include "game/shell/systems/shown_counter.h"

#include <algorithm>
#include <utility>

namespace Glintara::Systems {

void ShownCounter::Start(std::int64_t shown, std::int64_t target) {
  _shown = shown;
  SetTarget(target);
}

void ShownCounter::ChangeTo(std::int64_t target) {
  if (target == _target) return;
  const int landed = std::exchange(_landed_early, 0);
  Start(std::min(_shown, target), target);
  // Stops at the target, or `Land` would count the rest as early once more.
  for (int i = 0; i < landed && _shown != _target; ++i) Land();
}

void ShownCounter::SetTarget(std::int64_t target) {
  _target = target;
  _increase = target - _shown;
  _landed = 0;
}

bool ShownCounter::Land() {
  if (_increase == 0 || _landed == EmissionCount) {
    ++_landed_early;
    return false;
  }
  ++_landed;
  const std::int64_t before = _shown;
  const double left = static_cast<double>(EmissionCount - _landed) / EmissionCount;
  // Rounds what is left down: from 0 to 3, the first landing shows 1, the second still 1 and
  // returns false, and the tenth exactly 3.
  _shown = _target - static_cast<std::int64_t>(left * static_cast<double>(_increase));
  return _shown != before;
}

void ShownCounter::Complete() {
  _shown = _target;
  _landed = EmissionCount;
}

}  // namespace Glintara::Systems
