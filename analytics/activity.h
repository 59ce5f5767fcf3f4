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

/// An activity has taken so long. It is discarded when nobody has said in time that it ended.
struct RecordedEvent {
  Activity What;
  Engine::Seconds Duration{0};
  bool IsDiscarded = false;
};

/// An activity has ended so. It is missing when nobody has said in time how.
struct CodeFlow {
  enum class EState { Success, Failure, Missing };
  Activity What;
  EState State{};
  std::string Info{};
};

}  // namespace Qorvel::Metrics::Analytics
