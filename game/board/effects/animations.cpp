/*
 * Plays the commands that blast tiles: a power-up, a combo or a booster. Each command gets one
 * `Blast`, which spans its whole animation and lets a tile be hit once. Power-ups that go off are
 * taken from the board first, and their types then choose the animation. The commands and the
 * blast are passed on by reference, so the three coroutines at the end own them and wait until the
 * animation is over.
 */
#include "game/board/effects/animations.h"

#include <utility>

#include "game/board/effects/boosters.h"
#include "game/board/effects/combos.h"
#include "game/board/effects/power_ups.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/combo_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;

namespace {

/// Removes a power-up that goes off, and the obstacle on its tile. Returns which power-up it was.
EItemType TakeOff(BoardAnimationController& board, int tile) {
  // Read first, before anything on the tile is touched.
  const EItemType power_up = board.Model().GetItemAtIndex(tile);
  board.HitObstacle(tile);
  // The registry may have no item for this tile. Then nothing is released, and the type from the
  // model is still returned.
  if (const Ref<Item> item = board.Registry().RemoveItemByIndex(tile)) {
    board.Factory().Release(*item);
  }
  return power_up;
}

Task<> Play(BoardAnimationController& board, const TriggerPowerUpCommand& trigger, Blast& blast) {
  switch (trigger.PowerUp) {
    case EItemType::Bomb:
      return PlayBomb(board, trigger, blast);
    case EItemType::Propeller:
      return PlayPropeller(board, trigger, blast);
    case EItemType::SuperStone:
      return PlaySuperStone(board, trigger, blast);
    default:
      // Whatever has no case above is played as a rocket, which takes in the horizontal and the
      // vertical one.
      return PlayRocket(board, trigger, blast);
  }
}

Task<> Play(BoardAnimationController& board, const TriggerComboCommand& combo, EItemType item1,
            EItemType item2, Blast& blast) {
  const EComboType type = ComboUtils::GetComboType(item1, item2);
  // Two bombs or two super stones get no announcement at this point. For other pairs it goes out
  // before the animation starts.
  const bool gathers_first = type == EComboType::DoubleBomb || type == EComboType::DoubleSuperStone;
  if (!gathers_first) board.Announce(BoardAnimation::Blast);
  switch (type) {
    case EComboType::DoubleBomb:
      return PlayDoubleBomb(board, combo, blast);
    case EComboType::BombAndHorizontalRocket:
      return PlayBombAndRocket(board, combo, EItemType::HorizontalRocket, blast);
    case EComboType::BombAndVerticalRocket:
      return PlayBombAndRocket(board, combo, EItemType::VerticalRocket, blast);
    case EComboType::PropellerAndPowerUp:
      // Passes on the partner of the propeller, whichever way the swipe went: a bomb swiped onto a
      // propeller gives `item1`, a propeller swiped onto a bomb gives `item2`.
      return PlayPropellerAndPowerUp(board, combo, item1 == EItemType::Propeller ? item2 : item1,
                                     blast);
    case EComboType::DoublePropeller:
      return PlayDoublePropeller(board, combo, blast);
    case EComboType::DoubleRocket:
      return PlayDoubleRocket(board, combo, blast);
    case EComboType::SuperStoneAndPowerUp:
      return PlaySuperStoneAndPowerUp(board, combo, blast);
    case EComboType::DoubleSuperStone:
      return PlayDoubleSuperStone(board, combo, blast);
    case EComboType::None:
      break;
  }
  // A finished task, so that the caller's `co_await` goes on at once.
  return Task<>::Done();
}

}  // namespace

Task<> PlayPowerUp(BoardAnimationController& board, TriggerPowerUpCommand trigger,
                   PowerUpReached reached) {
  // Lives in the coroutine's frame, as `trigger` does, and so outlasts the animation that refers
  // to both.
  Blast blast(board, std::move(reached));
  TakeOff(board, trigger.Tile);
  board.Announce(BoardAnimation::Blast);
  co_await Play(board, trigger, blast);
}

Task<> PlayCombo(BoardAnimationController& board, TriggerComboCommand combo,
                 PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  // Both power-ups leave the board before either type is used, so the combo's animation starts
  // with two cleared tiles.
  const EItemType item1 = TakeOff(board, combo.StartTile);
  const EItemType item2 = TakeOff(board, combo.EndTile);
  co_await Play(board, combo, item1, item2, blast);
}

Task<> PlayBooster(BoardAnimationController& board, UseBoosterCommand use, PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  // An attack gets no `Blast`, because it puts obstacles on tiles instead of hitting them.
  co_await (BoosterUtils::IsAttackBooster(use.Booster) ? PlayAttackBooster(board, use)
                                                       : PlayScoreBooster(board, use, blast));
}

}  // namespace Glintara::Views::Game
