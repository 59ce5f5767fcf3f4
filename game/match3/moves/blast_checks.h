#pragma once

#include <cstddef>
#include <span>
#include <string>

#include "core/results/result.h"
#include "game/match3/moves/blast_list.h"
#include "game/match3/moves/power_up_blast_data.h"
#include "game/match3/tiles/board_state.h"

/// Whether a blast in a command log can have happened. If not, the error says why.
namespace Glintara::Core::Match3 {

using Blast = std::span<const PowerUpBlastData>;

/// The rival sees these items fly away, so they have to be the ones on the board.
Qorvel::Core::Util::Result<std::string> CheckItems(const BoardState& board, Blast blasted);
Qorvel::Core::Util::Result<std::string> CheckObstacles(const BoardState& board, Blast blasted);

/// Whether the blast hits the tiles of `expected`, in any order. The last `chosen` tiles are
/// random, and may be others.
Qorvel::Core::Util::Result<std::string> CheckTiles(Blast blasted, const BlastList& expected,
                                                   std::size_t chosen);

/// Whether a combo brings these power-ups. The direction of rockets is random.
Qorvel::Core::Util::Result<std::string> CheckPowerUps(Blast turned, const BlastList& expected);

}  // namespace Glintara::Core::Match3
