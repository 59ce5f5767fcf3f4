#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/match3/tile.h"

namespace Glintara::Core::Match3 {

/// How one tile of a new board starts.
struct TilePreset {
  ETileType TileType = ETileType::Refillable;
  SpawnerPreset InitialPreset;  // what may lie there at first
  bool IsSpawner = false;
  Match3::SpawnerPreset SpawnerPreset;  // what may come later
  EObstacleType ObstacleType = EObstacleType::None;
};

/// Fills a new board. With `prevent_auto_match`, no line of three and no square lies there from the
/// start; a tile where every color would make one stays empty.
std::vector<Tile> CreateBoard(std::span<const TilePreset> presets, int column_count,
                              std::uint32_t seed, bool prevent_auto_match);

}  // namespace Glintara::Core::Match3
