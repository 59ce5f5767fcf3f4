#pragma once

#include <string>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Game {

/// Empty for a booster that nobody owns yet.
std::string BoosterPicture(Core::Match3::EBoosterType booster);
/// What its texts are called: "ice".
std::string BoosterKey(Core::Match3::EBoosterType booster);

}  // namespace Glintara::Views::Game
