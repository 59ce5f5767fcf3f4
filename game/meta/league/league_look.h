#pragma once

#include "engine/stage/geometry/color.h"
#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// What tells a league from the others.
struct LeagueLook {
  const char* Name;
  const char* Badge;
  const char* Plaque;  // of titles
  Engine::Color Sparks;
};

/// Players who are in no league see the look of the first one.
const LeagueLook& LookOf(Data::ELeague league);

}  // namespace Glintara::Views::League
