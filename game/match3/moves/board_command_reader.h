#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Core::Match3 {

/// Reads the command log of a play, which may come from anywhere: anything else than a well-formed
/// log is an error with the reason. `Replay` checks whether the commands fit the board.
Qorvel::Core::Util::Result<std::vector<BoardCommand>, std::string> ReadBoardCommands(
    std::span<const int> log);

}  // namespace Glintara::Core::Match3
