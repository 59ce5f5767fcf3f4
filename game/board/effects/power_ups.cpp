/*
 * Plays a single power-up that goes off: PlayPowerUp takes it off the board, announces the blast
 * and awaits the animation for its type. Each animation hits the command's tiles through the Blast
 * in PlayPowerUp's frame, at the moment when the picture reaches them. The command lives in that
 * frame too, so the animations can refer to it across their pauses.
 */
#include <span>
#include <utility>

#include "engine/stage/tweens/tween.h"
#include "game/board/effects/animations.h"
#include "game/board/effects/flights.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

Task<> PlayBomb(BoardAnimationController& board, const TriggerPowerUpCommand& bomb, Blast& blast) {
  board.Announce(BoardAnimation::Bomb);
  const Vector2 place = board.Grid().GetPositionByIndex(bomb.Tile);
  Prop swelling = board.Effects().Show("power_bomb", place);
  Tween::Scale(*swelling, 1.4f, 0.1s).SetEase(Ease::InQuad);
  // As long as the swelling, so the bomb bursts at its largest.
  co_await board.Pause(0.1s);

  swelling.Hide();
  board.Announce(BoardAnimation::HeavyImpact);
  board.Effects().ShowExplosion(place, 400);
  board.Shake(8, 0.25s);
  blast.Hit(bomb.Blasted);
  co_await board.Pause(0.3s);
}

// A plain function that hands on the flight's task. The tiles are read during the call, and the
// end of the flight is felt, as IsEndFelt keeps its default.
Task<> PlayRocket(BoardAnimationController& board, const TriggerPowerUpCommand& rocket,
                  Blast& blast) {
  board.Announce(BoardAnimation::Rocket);
  return FlyRocket(board, {.Rocket = rocket.PowerUp, .Tile = rocket.Tile, .FirstHit = 0.12s},
                   rocket.Blasted, blast);
}

Task<> PlayPropeller(BoardAnimationController& board, const TriggerPowerUpCommand& propeller,
                     Blast& blast) {
  // Without a target there is nothing to fly to, and both `back` and the size minus one below need
  // at least one tile.
  if (propeller.Blasted.empty()) co_return;
  board.Announce(BoardAnimation::Propeller);
  // The last tile is the target. Those before it are hit right after the start, and the target
  // itself on landing.
  const PowerUpBlastData& target = propeller.Blasted.back();
  const Vector2 from = board.Grid().GetPositionByIndex(propeller.Tile);
  const Vector2 to = board.Grid().GetPositionByIndex(target.TileIndex);
  Prop mark = MarkTarget(board, target.TileIndex);
  Prop flying = ShowPropeller(board, from);
  Tween::Scale(*flying, 1.4f, 0.1s);
  co_await board.Pause(0.1s);

  blast.Hit(std::span(propeller.Blasted).first(propeller.Blasted.size() - 1));
  // The propeller flies up in an arc, and down on its target.
  Tween::MoveX(*flying, to.x, 0.5s).SetEase(Ease::InOutSine);
  Tween::Scale(*flying, 0.9f, 0.5s).SetEase(Ease::InCubic);
  // All three tweens last 0.5 s, so waiting for this one is enough. InBack first draws back and
  // then rushes on, which bends the way into an arc.
  co_await board.EndOf(Tween::MoveY(*flying, to.y, 0.5s).SetEase(Ease::InBack));

  flying.Hide();
  mark.Hide();
  ShowLanding(board, to);
  blast.Hit(target.TileIndex);
  co_await board.Pause(0.5s);
}

Task<> PlaySuperStone(BoardAnimationController& board, const TriggerPowerUpCommand& stone,
                      Blast& blast) {
  board.Announce(BoardAnimation::SuperStone);
  const Vector2 place = board.Grid().GetPositionByIndex(stone.Tile);
  // The 1.3 s are the sum of the two waits below, 0.6 s and 0.7 s, so the stone is fully charged
  // when the bolts end.
  Prop charging = ShowSuperStone(board, place, 1.3s);
  co_await board.Pause(0.6s);
  co_await StrikeStones(board, place, stone.Blasted, 0.7s);

  charging.Hide();
  board.Announce(BoardAnimation::Impact);
  ShowFlash(board, place, 700);
  blast.Hit(stone.Blasted);
  co_await board.Pause(0.2s);
}

}  // namespace

// Takes its arguments by value, because the coroutine goes on after the caller's own are gone.
Task<> PlayPowerUp(BoardAnimationController& board, TriggerPowerUpCommand trigger,
                   PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  board.TakeOff(trigger.Tile);
  board.Announce(BoardAnimation::Blast);
  switch (trigger.PowerUp) {
    case EItemType::Bomb:
      // Awaited here so that `blast` lives until the animation has ended, as in the cases below.
      co_return co_await PlayBomb(board, trigger, blast);
    case EItemType::Propeller:
      co_return co_await PlayPropeller(board, trigger, blast);
    case EItemType::SuperStone:
      co_return co_await PlaySuperStone(board, trigger, blast);
    // Both kinds of rocket come here. FlyRocket treats everything but a horizontal rocket as a
    // vertical one.
    default:
      co_return co_await PlayRocket(board, trigger, blast);
  }
}

}  // namespace Glintara::Views::Game
