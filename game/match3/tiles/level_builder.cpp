/*
 * Turns the server's lists of numbers into spawner weights and a full match board. Only items and
 * obstacles come from the tile numbers, while the tile type and the spawners of the top row are
 * set here.
 */
#include "game/match3/tiles/level_builder.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {

SpawnerPreset LevelBuilder::ColorWeights(const std::optional<std::vector<int>>& weights) {
  if (!weights) return AllColorsAlike;
  SpawnerPreset preset;
  // Entries beyond the six colors are ignored. An empty list is not a missing one: it leaves all
  // weights at zero.
  const std::size_t count = std::min(weights->size(), std::size(Colors));
  for (std::size_t i = 0; i < count; ++i) preset.WeightOf(Colors[i]) = (*weights)[i];
  return preset;
}

std::optional<Board> LevelBuilder::Build(std::span<const int> tiles_data,
                                         const SpawnerPreset& color_weights) {
  // Numbers after the 64th are not read.
  if (std::ssize(tiles_data) < MatchGrid.TileCount()) return {};

  std::vector<Tile> tiles;
  for (const int index : MatchGrid.AllTiles()) {
    const bool is_in_top_row = MatchGrid.CellOf(index).Row == MatchGrid.RowCount - 1;
    const std::optional<Tile> tile =
        TileSerializeUtils::Deserialize(tiles_data[index], {.TileType = ETileType::Refillable,
                                                            .SpawnerValue = is_in_top_row ? 1 : 0,
                                                            .SpawnerPreset = color_weights});
    if (!tile) return {};
    // Appending relies on the tiles being visited in ascending order from 0.
    tiles.push_back(*tile);
  }
  return Board(MatchGrid, std::move(tiles));
}

}  // namespace Glintara::Core::Match3
