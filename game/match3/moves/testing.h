#pragma once

#include <span>
#include <vector>

#include "game/match3/moves/board_command_serializer.h"
#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/moves/swipe_data.h"

namespace Glintara::Core::Match3 {

/// From one tile to its neighbour on a board of eight columns.
inline SwipeData SwipeTo(int start, int end) {
  return {.StartTileIndex = start,
          .EndTileIndex = end,
          .SwipedUp = end == start + 8,
          .SwipedDown = end == start - 8,
          .SwipedLeft = end == start - 1,
          .SwipedRight = end == start + 1};
}

/// Where a blast hits, in order.
inline std::vector<int> TilesOf(std::span<const PowerUpBlastData> blasted) {
  std::vector<int> tiles;
  for (const PowerUpBlastData& hit : blasted) tiles.push_back(hit.TileIndex);
  return tiles;
}

/// A command type, as `EBoardCommandType` numbers them, and its arguments.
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
