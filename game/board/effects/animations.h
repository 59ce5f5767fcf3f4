#pragma once

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/board/view/board_animation_controller.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// The animations of all commands that blast tiles. Each ends when it hits nothing more.

Engine::Task<> PlayPowerUp(BoardAnimationController& board,
                           Core::Match3::TriggerPowerUpCommand trigger, PowerUpReached reached);
Engine::Task<> PlayCombo(BoardAnimationController& board, Core::Match3::TriggerComboCommand combo,
                         PowerUpReached reached);
Engine::Task<> PlayBooster(BoardAnimationController& board, Core::Match3::UseBoosterCommand use,
                           PowerUpReached reached);

}  // namespace Glintara::Views::Game
