/*
 * Turns rows of symbols into a board, which keeps test boards readable. The first row given is the
 * top one, while tiles are numbered from the bottom, so rows are counted downwards. At least one
 * row is needed, as the first sets the width.
 */
#include "game/match3/tiles/board_drawing.h"

#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace Glintara::Core::Match3 {

namespace {

/// In the order of `EItemType`.
constexpr std::string_view Symbols = ".RGBYPOo-|x*";

}  // namespace

Board DrawBoard(std::initializer_list<std::string_view> rows) {
  const BoardGrid grid{static_cast<int>(rows.size()), static_cast<int>(rows.begin()->size())};
  std::vector<Tile> tiles(grid.TileCount());
  int row = grid.RowCount;
  for (const std::string_view symbols : rows) {
    --row;
    for (int column = 0; column < grid.ColumnCount; ++column) {
      // The position of a symbol is the value of its item: B is at 3, which becomes `EItemType` 3.
      // A row shorter than the first makes `at` throw.
      const std::size_t item = Symbols.find(symbols.at(column));
      if (item == std::string_view::npos) {
        throw std::invalid_argument("No such item: " + std::string(symbols));
      }
      tiles[grid.IndexOf({column, row})] = {.TileType = ETileType::Refillable,
                                            .ItemType = static_cast<EItemType>(item),
                                            .SpawnerValue = row == grid.RowCount - 1 ? 1 : 0,
                                            .SpawnerPreset = AllColorsAlike};
    }
  }
  return {grid, std::move(tiles)};
}

}  // namespace Glintara::Core::Match3
