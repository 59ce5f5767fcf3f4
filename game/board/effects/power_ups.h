#pragma once

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// The animations of power-ups that go off. Each has left the board by then. They end when they hit
// nothing more.

Engine::Task<> PlayBomb(BoardAnimationController& board,
                        const Core::Match3::TriggerPowerUpCommand& bomb, Blast& blast);
Engine::Task<> PlayRocket(BoardAnimationController& board,
                          const Core::Match3::TriggerPowerUpCommand& rocket, Blast& blast);
Engine::Task<> PlayPropeller(BoardAnimationController& board,
                             const Core::Match3::TriggerPowerUpCommand& propeller, Blast& blast);
Engine::Task<> PlaySuperStone(BoardAnimationController& board,
                              const Core::Match3::TriggerPowerUpCommand& stone, Blast& blast);

}  // namespace Glintara::Views::Game
