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
  SpawnerPreset InitialPreset;  // the chances of its first item
  bool IsSpawner = false;
  Match3::SpawnerPreset SpawnerPreset;  // the chances of later ones
  EObstacleType ObstacleType = EObstacleType::None;
};

/// Fills a new board without any line of three or square of one color, unless `prevent_auto_match`
/// is false. When every color would make one, it begins again with other stones. After `max_tries`
/// such a tile stays empty.
std::vector<Tile> CreateBoard(std::span<const TilePreset> presets, int column_count,
                              std::uint32_t seed, int max_tries = 100,
                              bool prevent_auto_match = true);

/// A new board for a match. `weights` are the chances of its first stones and of those that the top
/// row spawns later.
Board CreateMatchBoard(const SpawnerPreset& weights, std::uint32_t seed);

}  // namespace Glintara::Core::Match3
