#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Core::Match3 {

/// Reads the command log of a move on the board of a match. It may come from anywhere: whatever is
/// no such log is an error that says what is wrong. Whether the commands make sense on a certain
/// board is for `Replay` to say.
Qorvel::Core::Util::Result<std::vector<BoardCommand>, std::string> ReadBoardCommands(
    std::span<const int> log);

}  // namespace Glintara::Core::Match3
