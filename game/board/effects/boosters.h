#pragma once

#include <string>

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// How each booster comes from where its player has it, and what it does to the board. They end when
// nothing more is hit.

Engine::Task<> PlayHammer(BoardAnimationController& board,
                          const Core::Match3::UseBoosterCommand& use, Blast& blast);
Engine::Task<> PlayLightning(BoardAnimationController& board,
                             const Core::Match3::UseBoosterCommand& use, Blast& blast);
Engine::Task<> PlayLineBomb(BoardAnimationController& board,
                            const Core::Match3::UseBoosterCommand& use, Blast& blast);
Engine::Task<> PlayMeteor(BoardAnimationController& board,
                          const Core::Match3::UseBoosterCommand& use, Blast& blast);
Engine::Task<> PlaySlingshot(BoardAnimationController& board,
                             const Core::Match3::UseBoosterCommand& use, Blast& blast);
Engine::Task<> PlayTriceratops(BoardAnimationController& board,
                               const Core::Match3::UseBoosterCommand& use, Blast& blast);

// These leave obstacles on the board.

Engine::Task<> PlayIce(BoardAnimationController& board, const Core::Match3::UseBoosterCommand& use);
Engine::Task<> PlayIvy(BoardAnimationController& board, const Core::Match3::UseBoosterCommand& use);
/// Only the attacker sees where the mines fall.
Engine::Task<> PlayMine(BoardAnimationController& board,
                        const Core::Match3::UseBoosterCommand& use);
/// The attack breaks on the other player's shield. `picture` shows which one it was.
Engine::Task<> PlayShield(BoardAnimationController& board, Core::Match3::EBoosterType attack,
                          std::string picture);

}  // namespace Glintara::Views::Game
