#pragma once

#include <string>

#include "game/protocol/web/league_records.h"

namespace Glintara::Views::League {

/// Kinds that this version of the game doesn't know have the picture of the ordinary chest.
std::string ChestPicture(Data::EChestType chest);

}  // namespace Glintara::Views::League
