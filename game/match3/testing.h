#pragma once

#include <initializer_list>
#include <stdexcept>
#include <string>
#include <vector>

#include "game/match3/board.h"
#include "game/match3/board_command_serializer.h"

namespace Glintara::Core::Match3 {

/// A board for tests, drawn as players see it: the top row first. Letters are stones, o a bomb, -
/// and | rockets, x a propeller, * a super stone, a dot nothing. The top row spawns all colors
/// alike.
inline Board DrawBoard(std::initializer_list<std::string> rows) {
  static const std::string Symbols = ".RGBYPOo-|x*";
  const int row_count = static_cast<int>(rows.size());
  const int column_count = static_cast<int>(rows.begin()->size());
  std::vector<Tile> tiles(row_count * column_count);
  int first_tile = row_count * column_count;
  for (const std::string& row : rows) {
    first_tile -= column_count;
    for (int column = 0; column < column_count; ++column) {
      const std::size_t item = Symbols.find(row.at(column));
      if (item == std::string::npos) throw std::invalid_argument("No such item: " + row);
      Tile& tile = tiles[first_tile + column];
      tile.TileType = ETileType::Refillable;
      tile.ItemType = static_cast<EItemType>(item);
      tile.SpawnerPreset = {20, 20, 20, 20, 20, 20};
      tile.SpawnerValue = first_tile == column_count * (row_count - 1) ? 1 : 0;
    }
  }
  return Board(row_count, column_count, tiles);
}

using LogRecord = std::vector<int>;

/// The records of a command log, without their separators.
inline std::vector<LogRecord> SplitLog(const std::vector<int>& log) {
  std::vector<LogRecord> records;
  bool is_new = true;
  for (const int number : log) {
    if (is_new) records.emplace_back();
    is_new = number == BoardCommandSerializer::Separator;
    if (!is_new) records.back().push_back(number);
  }
  return records;
}

}  // namespace Glintara::Core::Match3
