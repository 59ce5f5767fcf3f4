#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/match3/tiles/board.h"

namespace Glintara::Core::Match3::LevelBuilder {

/// The spawner weights that the server sends as a list, from red to orange. Colors missing at its
/// end never spawn; without a list, all colors are equally likely.
SpawnerPreset ColorWeights(const std::optional<std::vector<int>>& weights);

/// An 8 × 8 board from its encoded tiles. The top row spawns stones of the given colors. None when
/// tiles are missing or unknown.
std::optional<Board> Build(std::span<const int> tiles_data, const SpawnerPreset& color_weights);

}  // namespace Glintara::Core::Match3::LevelBuilder
