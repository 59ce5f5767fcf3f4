#pragma once

#include <compare>
#include <string>

#include "core/text/text.h"
#include "telemetry/events/game_events.h"

namespace Qorvel::Metrics::Analytics {

using GamePhase = Qdk::Services::Track::QTrackGamePerformance::EGamePhase;

/// Where players are in the game, and what else makes a difference. What is measured in one place
/// isn't mixed with what is measured in another.
struct GamePlace {
  GamePhase Phase{};
  std::string UserData;

  auto operator<=>(const GamePlace&) const = default;
  /// "InMainMenu-77:High"
  std::string ToString() const {
    return Core::ToText(Phase) + (UserData.empty() ? "" : '-' + UserData);
  }
};

}  // namespace Qorvel::Metrics::Analytics
