#pragma once

#include "engine/runtime/task.h"
#include "game/board/effects/blast.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

// The animations of two power-ups that go off together. Both have left the board by then, and the
// blast begins at the tile on which the swipe has ended. They end when they hit nothing more.

Engine::Task<> PlayDoubleBomb(BoardAnimationController& board,
                              const Core::Match3::TriggerComboCommand& combo, Blast& blast);
/// Rockets fly along three rows or columns: that of the swipe's end and the two beside it.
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
