#pragma once

#include <string>

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// The animations of boosters: how they fly to the board from their player's side, and what they do
// there. They end when they hit nothing more.

Engine::Task<> PlayScoreBooster(BoardAnimationController& board,
                                const Core::Match3::UseBoosterCommand& use, Blast& blast);
/// Also puts the attack's obstacles on the board.
Engine::Task<> PlayAttackBooster(BoardAnimationController& board,
                                 const Core::Match3::UseBoosterCommand& use);
/// The attack breaks on the other player's shield. `picture` shows which one it was.
Engine::Task<> PlayShield(BoardAnimationController& board, Core::Match3::EBoosterType attack,
                          std::string picture);

}  // namespace Glintara::Views::Game
