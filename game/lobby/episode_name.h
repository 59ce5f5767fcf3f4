#pragma once

#include <string>

#include "game/protocol/web/episodes_response.h"

namespace Glintara::Views::Lobby {

/// "Episode 1: Lantern Wood". The place where players begin has no number, because it comes before
/// the first episode.
std::string EpisodeName(const Data::Episode& episode);

}  // namespace Glintara::Views::Lobby
