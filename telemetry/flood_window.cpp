/*
 * Keeps the admitted counts with their times in a queue, oldest first, and their total in `_sum`.
 */
#include "telemetry/flood_window.h"

#include <algorithm>

namespace Qorvel::Qdk::Services::Track {

int FloodWindow::Admit(int count, int most, Engine::Seconds time) {
  if (most <= 0 || time <= Engine::Seconds{0}) return count;
  const Engine::Seconds now = Engine::Clock::Current().RealTime();
  const std::scoped_lock lock(_mutex);
  // An entry that is exactly `time` old still counts.
  while (!_admitted.empty() && _admitted.front().time < now - time) {
    _sum -= _admitted.front().count;
    _admitted.pop_front();
  }
  // With `most` 10, `_sum` 8 and `count` 5, 2 pass. If `most` has dropped below `_sum`, none do.
  const int admitted = std::clamp(most - _sum, 0, count);
  if (admitted > 0) _admitted.push_back({now, admitted});
  _sum += admitted;
  return admitted;
}

}  // namespace Qorvel::Qdk::Services::Track
