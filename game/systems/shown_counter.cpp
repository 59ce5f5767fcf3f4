/*
 * Moves a shown number towards its target, one part for each landing; the count of those in flight
 * decides how large a part is.
 */
#include "game/systems/shown_counter.h"

#include <algorithm>
#include <utility>

namespace Glintara::Systems {

void ShownCounter::Start(std::int64_t shown, std::int64_t target) {
  _shown = shown;
  _target = target;
  _is_gain_due = false;
}

void ShownCounter::ChangeTo(std::int64_t target) {
  _target = target;
  _shown = std::min(_shown, target);
  // The order matters: the mark is used up only by a gain, so a loss in between leaves it for the
  // gain still to come.
  if (_shown < _target && std::exchange(_is_gain_due, false)) Settle();
}

void ShownCounter::TakeOff() {
  if (_flying == 0) _is_gain_due = true;
  _flying += EmissionCount;
}

bool ShownCounter::Land() {
  const int left = std::max(_flying, 1);
  _flying = left - 1;
  const std::int64_t missing = _target - _shown;
  // What is missing is shared among those still flying, rounded half up: 25 with 10 left gives 3,
  // then 22 with 9 left gives 2. The last one takes all the rest.
  const std::int64_t part = missing / left + (2 * (missing % left) >= left ? 1 : 0);
  if (part == 0) return false;
  _is_gain_due = false;
  _shown += part;
  return true;
}

void ShownCounter::Settle() {
  if (_flying > 0) return;
  _shown = _target;
}

}  // namespace Glintara::Systems
