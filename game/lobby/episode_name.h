#pragma once

#include <string>

#include "game/shell/models/episodes_response.h"

namespace Glintara::Views::Lobby {

/// "Episode 1: Lantern Wood". Where players begin comes before the first one, and is just named.
std::string EpisodeName(const Data::Episode& episode);

}  // namespace Glintara::Views::Lobby
