/*
 * Takes the protocol's reward as the servers' own, and splits it.
 */
#pragma once

#include <vector>

#include "game/protocol/web/rewards.h"

namespace Glintara::Servers {

using Data::Reward;

std::vector<Data::Bonus> PartsOf(const Reward& reward);

}  // namespace Glintara::Servers
