/*
 * Starts each waiting power-up when a blast reports its tile, and lets the blasts of that power-up
 * report further tiles in turn, until nothing waits and every started animation has ended.
 */
#include "game/board/replay/power_up_chain.h"

#include <algorithm>

namespace Glintara::Views::Game {

using Core::Match3::TriggerPowerUpCommand;

void PowerUpChain::Reach(int tile) {
  const auto next = std::ranges::find(_waiting, tile, &TriggerPowerUpCommand::Tile);
  if (next != _waiting.end()) Start(next);
}

void PowerUpChain::Start(std::vector<TriggerPowerUpCommand>::iterator next) {
  TriggerPowerUpCommand trigger = std::move(*next);
  // Taken off the list before it plays, since its blast calls `Reach`, which changes the list and
  // must not find it again.
  _waiting.erase(next);
  Add(PlayPowerUp(_board, std::move(trigger), Reached()));
}

Engine::Task<> PowerUpChain::End() {
  // Counts by index, because `_started` may grow during the wait.
  for (std::size_t ended = 0;; ++ended) {
    if (ended == _started.size()) {
      if (_waiting.empty() || !_board.IsAlive()) break;
      Start(_waiting.begin());
    }
    co_await Engine::Task<>(_started[ended]).Ended();
  }
  // Passes on the failure of an animation, but only after all have ended.
  for (const auto& started : _started) started.Result();
}

}  // namespace Glintara::Views::Game
