/*
 * Builds a board from rows of symbols written as they look, top row first, while row 0 of the
 * board is the bottom one.
 */
#include "game/match3/board/board_drawing.h"

#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace Glintara::Core::Match3 {

namespace {

/// In the order of the items.
constexpr std::string_view Symbols = ".RGBYPOo-|x*";

}  // namespace

Board DrawBoard(std::initializer_list<std::string_view> rows) {
  const int row_count = static_cast<int>(rows.size());
  // The first row sets the width, so at least one is needed; a shorter one after it makes at()
  // throw.
  const int column_count = static_cast<int>(rows.begin()->size());
  std::vector<Tile> tiles(row_count * column_count);
  int row = row_count;
  for (const std::string_view symbols : rows) {
    --row;
    for (int column = 0; column < column_count; ++column) {
      // The position in Symbols is the value of the item, so R becomes 1.
      const std::size_t item = Symbols.find(symbols.at(column));
      if (item == std::string_view::npos) {
        throw std::invalid_argument("No such item: " + std::string(symbols));
      }
      // Only the top row gets a spawner value of 1.
      tiles[row * column_count + column] = {.TileType = ETileType::Refillable,
                                            .ItemType = static_cast<EItemType>(item),
                                            .SpawnerValue = row == row_count - 1 ? 1 : 0,
                                            .SpawnerPreset = {20, 20, 20, 20, 20, 20}};
    }
  }
  return Board(row_count, column_count, std::move(tiles));
}

}  // namespace Glintara::Core::Match3
