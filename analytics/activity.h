#pragma once

#include <compare>
#include <string>

#include "analytics/game_place.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Metrics::Analytics {

/// Something that the program does, and that is worth measuring.
struct Activity {
  std::string Name;
  std::string Details{};
  /// Where the player was when it began.
  GamePlace Place{};

  auto operator<=>(const Activity&) const = default;
};

/// How long an activity has taken. It is discarded when its end wasn't reported in time.
struct RecordedEvent {
  Activity What;
  Engine::Seconds Duration{0};
  bool IsDiscarded = false;
};

/// How an activity has ended. The state is `Missing` when its end wasn't reported in time.
struct CodeFlow {
  enum class EState { Success, Failure, Missing };
  Activity What;
  EState State{};
  std::string Info{};
};

}  // namespace Qorvel::Metrics::Analytics
