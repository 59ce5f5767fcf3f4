#pragma once

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// How two power-ups go off together, once they have left the board: from the tile on which the
// swipe has ended. They end when nothing more is hit.

Engine::Task<> PlayDoubleBomb(BoardAnimationController& board,
                              const Core::Match3::TriggerComboCommand& combo, Blast& blast);
/// In all the lines that the rocket would take from the bomb's neighbours as well.
Engine::Task<> PlayBombAndRocket(BoardAnimationController& board,
                                 const Core::Match3::TriggerComboCommand& combo,
                                 Core::Match3::EItemType rocket, Blast& blast);
Engine::Task<> PlayDoubleRocket(BoardAnimationController& board,
                                const Core::Match3::TriggerComboCommand& combo, Blast& blast);
Engine::Task<> PlayDoubleSuperStone(BoardAnimationController& board,
                                    const Core::Match3::TriggerComboCommand& combo, Blast& blast);
/// Three propellers rise, one after the other.
Engine::Task<> PlayDoublePropeller(BoardAnimationController& board,
                                   const Core::Match3::TriggerComboCommand& combo, Blast& blast);
/// The propeller carries the other power-up away, and sets it off where it lands.
Engine::Task<> PlayPropellerAndPowerUp(BoardAnimationController& board,
                                       const Core::Match3::TriggerComboCommand& combo,
                                       Core::Match3::EItemType carried, Blast& blast);
/// All stones of a color turn into the other power-up, and go off.
Engine::Task<> PlaySuperStoneAndPowerUp(BoardAnimationController& board,
                                        const Core::Match3::TriggerComboCommand& combo,
                                        Blast& blast);

}  // namespace Glintara::Views::Game
