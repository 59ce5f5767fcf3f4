#include "game/board/effects/animations.h"

#include <span>
#include <utility>

#include "game/match3/moves/booster_trigger.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

void Remove(BoardAnimationController& board, int tile) {
  board.RemoveObstacle(tile);
  if (const Ref<Item> item = board.Registry().RemoveItemByIndex(tile)) {
    board.Factory().Release(*item);
  }
}

}  // namespace

Task<> PlayPowerUp(BoardAnimationController& board, TriggerPowerUpCommand trigger,
                   PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  Remove(board, trigger.Tile);
  for (const PowerUpBlastData& hit : trigger.Blasted) blast.Hit(hit.TileIndex);
  co_await board.Pause(0.3s);
}

Task<> PlayCombo(BoardAnimationController& board, TriggerComboCommand combo,
                 PowerUpReached reached) {
  std::vector<PowerUpBlastData> new_power_ups = combo.Blasted;
  std::erase_if(new_power_ups, [&board](const PowerUpBlastData& hit) {
    return hit.ItemType == board.Model().GetItemAtIndex(hit.TileIndex);
  });
  Remove(board, combo.StartTile);
  Remove(board, combo.EndTile);
  for (const PowerUpBlastData& power_up : new_power_ups) {
    if (const Ref<Item> stone = board.Registry().RemoveItemByIndex(power_up.TileIndex)) {
      board.Factory().Release(*stone);
    }
    board.AddItem(power_up.ItemType, power_up.TileIndex);
  }

  Blast blast(board, std::move(reached));
  for (const PowerUpBlastData& hit : combo.Blasted) blast.Hit(hit.TileIndex);
  co_await board.Pause(0.3s);
}

Task<> PlayBooster(BoardAnimationController& board, UseBoosterCommand use, PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  // A slingshot knocks out whatever it aims at, which earns nothing.
  const bool is_slingshot = use.Booster == EBoosterType::SlingShot;
  for (const PowerUpBlastData& hit : std::span(use.Blasted).subspan(is_slingshot ? 1 : 0)) {
    if (BoosterUtils::IsAttackBooster(use.Booster)) {
      board.PutObstacle(BoosterTrigger::GetObstacle(use.Booster), hit.TileIndex);
    } else {
      blast.Hit(hit.TileIndex);
    }
  }
  if (is_slingshot) Remove(board, use.Tile);
  co_await board.Pause(0.3s);
}

}  // namespace Glintara::Views::Game
