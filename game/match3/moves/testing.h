#pragma once

#include <vector>

#include "game/match3/moves/board_command_serializer.h"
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
