#pragma once

#include <string>

#include "engine/stage/geometry/color.h"
#include "game/shell/models/league_records.h"

namespace Glintara::Views::League {

/// What tells a league from the others.
struct LeagueLook {
  const char* Name;
  const char* Badge;
  const char* Plaque;  // of titles
  Engine::Color Sparks;
};

/// The first one's for those who are in none.
const LeagueLook& LookOf(Data::ELeague league);

/// The ordinary one for a kind that this version of the game doesn't know.
std::string ChestPicture(Data::EChestType chest);

}  // namespace Glintara::Views::League
