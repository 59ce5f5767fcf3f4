#pragma once

#include <utility>
#include <vector>

#include "engine/runtime/task.h"
#include "game/board/effects/animations.h"
#include "game/match3/moves/board_command.h"

namespace Glintara::Views::Game {

/// Power-ups that set each other off. Each goes off once, in the moment in which a blast reaches
/// it.
class PowerUpChain {
 public:
  /// `waiting` is in the order of the command log.
  PowerUpChain(BoardAnimationController& board,
               std::vector<Core::Match3::TriggerPowerUpCommand> waiting)
      : _board(board), _waiting(std::move(waiting)) {}
  PowerUpChain(const PowerUpChain&) = delete;

  /// Adds an animation that runs beside the power-ups, such as that of a booster that reaches the
  /// first ones.
  void Add(Engine::Task<> animation) { _started.push_back(std::move(animation)); }
  /// Sets off the power-up that waits on this tile, if there is one.
  void Reach(int tile);
  PowerUpReached Reached() {
    return [this](int tile) { Reach(tile); };
  }

  /// Ends when all power-ups have gone off. Those that no blast reaches go off one after another.
  Engine::Task<> End();

 private:
  void Start(std::vector<Core::Match3::TriggerPowerUpCommand>::iterator next);

  BoardAnimationController& _board;
  std::vector<Core::Match3::TriggerPowerUpCommand> _waiting;
  std::vector<Engine::Task<>> _started;
};

}  // namespace Glintara::Views::Game
