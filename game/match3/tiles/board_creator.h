#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/match3/tiles/board.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// How one tile of a new board starts.
struct TilePreset {
  ETileType TileType = ETileType::Refillable;
  SpawnerPreset InitialPreset;  // what may lie there at first
  bool IsSpawner = false;
  Match3::SpawnerPreset SpawnerPreset;  // what may come later
  EObstacleType ObstacleType = EObstacleType::None;
};

/// Fills a new board, on which no line of three and no square lies from the start. Where every
/// color would make one, it tries again with other stones; after so many tries the tile stays
/// empty.
std::vector<Tile> CreateBoard(std::span<const TilePreset> presets, int column_count,
                              std::uint32_t seed, int max_tries = 100);

/// A new board for a match. `weights` count on every tile, and the top row spawns.
Board CreateMatchBoard(const SpawnerPreset& weights, std::uint32_t seed);

}  // namespace Glintara::Core::Match3
