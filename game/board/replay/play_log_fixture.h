#pragma once

#include <utility>
#include <vector>

#include "game/board/replay/replay_moves.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/replay.h"

namespace Testing {

/// Plays a log on a board, as a match does, and shows it on the screen.
inline Engine::Task<> PlayLog(Glintara::Core::Match3::Board& board,
                              Glintara::Views::Game::BoardAnimationController& view,
                              const std::vector<int>& log) {
  auto commands = Glintara::Core::Match3::ReadBoardCommands(log).SuccessValue();
  auto play = Glintara::Core::Match3::Replay(0, {}).Run(board, commands).SuccessValue();
  play.Board.CopyTo(board);
  return ReplayMoves(view, std::move(commands), std::move(play.Earning));
}

}  // namespace Testing
