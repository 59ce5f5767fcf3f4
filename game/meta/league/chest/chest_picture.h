#pragma once

#include <string>

#include "game/shell/models/league_records.h"

namespace Glintara::Views::League {

/// The ordinary one for a kind that this version of the game doesn't know.
std::string ChestPicture(Data::EChestType chest);

}  // namespace Glintara::Views::League
