#pragma once

#include <stop_token>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"

namespace Glintara::Systems {

/// Counts down what is left of the player's streak, once a second.
class StreakModeUpdateSystem {
 public:
  StreakModeUpdateSystem();
  ~StreakModeUpdateSystem() { _end.request_stop(); }

 private:
  void Begin();
  Engine::Task<> CountDown(std::stop_token end);

  Engine::UtcTime _streak_ends_at;
  bool _is_counting = false;
  std::stop_source _end;
  const Engine::Handle _listening;
};

}  // namespace Glintara::Systems
