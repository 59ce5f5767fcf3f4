#pragma once

#include "backend/world/world.h"

namespace Glintara::Servers {

/// There is a reward for every day on which a player comes, seven in turn, and one more for coming
/// back after a week. Gives what is due today; the answer says what that was, and shows the week.
Data::DailyBonusResponse GiveDailyBonus(World& world, int player);

}  // namespace Glintara::Servers
