/*
 * Cuts a flat command log into one list per record for tests. A separator at the end adds no empty
 * record, but two in a row do.
 */
#pragma once

#include <vector>

#include "game/match3/board_command_serializer.h"
#include "game/match3/board_drawing.h"

namespace Glintara::Core::Match3 {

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
