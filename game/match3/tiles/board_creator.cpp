/*
 * Fills a board tile by tile from the bottom left, drawing each first item from the weights of its
 * preset. Before a draw, colors that would match with tiles already placed lose their weight. A
 * tile left without any color sends the whole pass back to tile 0 with the next seed, until the
 * tries run out.
 */
#include "game/match3/tiles/board_creator.h"

#include <iterator>

#include "game/match3/tiles/spawner.h"

namespace Glintara::Core::Match3 {

namespace {

/// Leaves out the colors that would complete a line of three or a square with the tiles to the left
/// and below, which are there already.
void PreventMatches(SpawnerPreset& weights, const std::vector<Tile>& tiles, int index,
                    int column_count) {
  const int column = index % column_count;
  const int row = index / column_count;
  const auto item_before = [&](int distance) { return tiles[index - distance].ItemType; };
  const auto leave_out = [&](EItemType item) {
    // Two empty neighbours or two bombs are equal as well, but there is no color to leave out
    // then.
    if (ItemUtils::HasColor(item)) weights.WeightOf(item) = 0;
  };

  // The column checks keep lookups within the row: with 8 columns, tile 8 begins row 1, and one
  // step back is tile 7 at the far end of row 0. All three checks leave out either the color on
  // the left or the one below, so at most two colors go.
  if (column >= 1 && row >= 1 && item_before(1) == item_before(column_count) &&
      item_before(1) == item_before(column_count + 1)) {
    leave_out(item_before(1));
  }
  if (column >= 2 && item_before(1) == item_before(2)) leave_out(item_before(1));
  if (row >= 2 && item_before(column_count) == item_before(2 * column_count)) {
    leave_out(item_before(column_count));
  }
}

}  // namespace

std::vector<Tile> CreateBoard(std::span<const TilePreset> presets, int column_count,
                              std::uint32_t seed, int max_tries, bool prevent_auto_match) {
  std::vector<Tile> tiles(presets.size());
  Spawner spawner(seed);
  int tries = 1;
  int index = 0;
  while (index < std::ssize(presets)) {
    const TilePreset& preset = presets[index];
    Tile& tile = tiles[index];
    // Replaces the whole tile, which also clears the item that an earlier pass put there.
    tile = {.TileType = preset.TileType,
            .SpawnerValue = preset.IsSpawner ? 1 : 0,
            .SpawnerPreset = preset.SpawnerPreset,
            .ObstacleType = preset.ObstacleType};

    if (tile.IsRefillable() && preset.InitialPreset.IsValid()) {
      // A copy, because a later pass needs the full weights again.
      SpawnerPreset weights = preset.InitialPreset;
      if (prevent_auto_match) PreventMatches(weights, tiles, index, column_count);
      tile.ItemType = spawner.GenerateItemFromPreset(weights);
      if (!tile.HasItem()) {
        // No color is left for this tile, so the board begins again with other stones.
        spawner = Spawner(++seed);
        // With `max_tries` at 2, the first failure starts over, and the second leaves the tile
        // empty and moves on.
        if (++tries <= max_tries) {
          index = 0;
          continue;
        }
      }
    }
    ++index;
  }
  return tiles;
}

Board CreateMatchBoard(const SpawnerPreset& weights, std::uint32_t seed) {
  std::vector<TilePreset> presets(MatchGrid.TileCount(),
                                  {.InitialPreset = weights, .SpawnerPreset = weights});
  // The last 8 of the 64 presets belong to tiles 56 to 63, the top row.
  for (TilePreset& preset : std::span(presets).last(MatchGrid.ColumnCount)) preset.IsSpawner = true;
  return {MatchGrid, CreateBoard(presets, MatchGrid.ColumnCount, seed)};
}

}  // namespace Glintara::Core::Match3
