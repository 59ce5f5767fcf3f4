#pragma once

#include <string>

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/board/view/board_animation_controller.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// The animations of all commands that blast tiles. Each ends when it hits nothing more.

Engine::Task<> PlayPowerUp(BoardAnimationController& board,
                           Core::Match3::TriggerPowerUpCommand trigger, PowerUpReached reached);
/// Two power-ups go off together. The blast begins at the tile on which the swipe has ended.
Engine::Task<> PlayCombo(BoardAnimationController& board, Core::Match3::TriggerComboCommand combo,
                         PowerUpReached reached);
/// A booster flies to the board from its player's side.
Engine::Task<> PlayBooster(BoardAnimationController& board, Core::Match3::UseBoosterCommand use,
                           PowerUpReached reached);
/// The part of `PlayBooster` for attacks. Also puts the attack's obstacles on the board.
Engine::Task<> PlayAttackBooster(BoardAnimationController& board,
                                 const Core::Match3::UseBoosterCommand& use);
/// The attack breaks on the other player's shield. `picture` shows which one it was.
Engine::Task<> PlayShield(BoardAnimationController& board, Core::Match3::EBoosterType attack,
                          std::string picture);

}  // namespace Glintara::Views::Game
