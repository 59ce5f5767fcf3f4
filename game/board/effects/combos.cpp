/*
 * Plays what is seen when two power-ups are swiped into each other, and reports the struck tiles
 * as each animation reaches them. PlayCombo takes both off the board, works out from their types
 * which combo it is, and awaits the matching coroutine. These coroutines hit tiles through one
 * Blast that lives in PlayCombo's frame, so every flight or sequence that uses it has to be
 * awaited before they end. The list of blasted tiles is already decided in the command, and here
 * it just gets its timing. Where propellers take part, its order matters too: the targets stand at
 * its end.
 */
#include <algorithm>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

#include "engine/runtime/random.h"
#include "engine/stage/tweens/tween.h"
#include "game/board/effects/animations.h"
#include "game/board/effects/flights.h"
#include "game/board/view/item_look.h"
#include "game/match3/moves/combo_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

/// A propeller that goes up and aside first, then straight to its target.
Tween FlyAway(Object& flying, Vector2 to) {
  // The second leg takes as long as its length asks for, so near and far targets are reached at
  // the same average speed. A target 5 units from the waypoint takes 0.45 s, and 0.7 s with the
  // first leg.
  constexpr Seconds PerUnit{0.09};
  const Vector2 waypoint = flying.Position() + Vector2{2, 2};
  return Sequence()
      .Append(Tween::Move(flying, waypoint, 0.25s))
      .Append(Tween::Move(flying, to, PerUnit * (to - waypoint).Length()).SetEase(Ease::InOutSine));
}

// Takes the propeller by value, so that the flight owns it while the caller drops its own entry.
// The tile is hit when the propeller lands, not when it starts.
Task<> SendPropeller(BoardAnimationController& board, Prop propeller, int target, Blast& blast) {
  const Vector2 to = board.Grid().GetPositionByIndex(target);
  board.Announce(BoardAnimation::Impact);
  Prop mark = MarkTarget(board, target);
  co_await board.EndOf(FlyAway(*propeller, to));
  mark.Hide();
  propeller.Hide();
  ShowLanding(board, to);
  board.Announce(BoardAnimation::Impact);
  // Nothing waits for this second announcement, so the flight ends long before it comes.
  board.AnnounceAfter(2s, BoardAnimation::Impact);
  blast.Hit(target);
}

// Adds a power-up that pops up from 0.6 to its full size in 0.2 s. Both callers take the old stone
// off the tile first.
void PutPowerUp(BoardAnimationController& board, EItemType power_up, int tile) {
  Object& item = board.AddItem(power_up, tile).Owner();
  item.SetScale(0.6f);
  Tween::Scale(item, 1, 0.2s).SetEase(Ease::OutBack);
}

Task<> PlayDoubleBomb(BoardAnimationController& board, const TriggerComboCommand& combo,
                      Blast& blast) {
  board.Announce(BoardAnimation::Bomb);
  // The second time falls together with the explosion after the pause of 0.6 s. The third comes
  // after the animation has ended, at about 0.95 s.
  for (const Seconds time : {0.0s, 0.6s, 1.5s}) {
    board.AnnounceAfter(time, BoardAnimation::HeavyImpact);
  }
  const Vector2 place = board.Grid().GetPositionByIndex(combo.EndTile);
  Prop swelling = board.Effects().Show("power_bomb", place);
  // The same number as the scale below. Raise both together, or the picture is drawn larger than
  // it is prepared for.
  swelling.Picture().SetSharpUpTo(2.6f);
  Tween::Scale(*swelling, 2.6f, 0.6s).SetEase(Ease::InOutBack);
  // The shaking keeps its full strength until the bomb bursts, as it lasts just as long as the
  // growth and the pause.
  Tween::ShakePosition(*swelling, 0.1f, 0.6s, {.fades_out = false});
  co_await board.Pause(0.6s);

  swelling.Hide();
  ShowFlash(board, place, 1100);
  board.Effects().ShowExplosion(place, 720);
  board.Shake(16, 0.4s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.35s);
}

/// Rockets fly along three rows or columns: that of the swipe's end and the two beside it.
Task<> PlayBombAndRocket(BoardAnimationController& board, const TriggerComboCommand& combo,
                         EItemType rocket, Blast& blast) {
  board.Announce(BoardAnimation::Bomb);
  board.Announce(BoardAnimation::Rocket);
  board.Effects().ShowExplosion(board.Grid().GetPositionByIndex(combo.EndTile), 400);
  board.Shake(8, 0.25s);

  const Cell center = MatchGrid.CellOf(combo.EndTile);
  const bool is_horizontal = rocket == EItemType::HorizontalRocket;
  std::vector<Task<>> rockets;
  // The middle line comes first, then its neighbors. A horizontal rocket moves the start by rows,
  // a vertical one by columns.
  for (const int aside : {0, 1, -1}) {
    const Cell start = center + (is_horizontal ? Cell{0, aside} : Cell{aside, 0});
    // At the edge of the board one neighbor is missing. With a horizontal rocket in row 0, the
    // step to row -1 is left out and two rockets fly.
    if (!MatchGrid.Contains(start)) continue;
    // The last value turns IsEndFelt off, as otherwise up to six rocket halves would each announce
    // an impact at the end of their way.
    const RocketFlight flight{rocket, MatchGrid.IndexOf(start), 0.1s, false};
    // Each rocket can get the whole list, because FlyRocket passes over the tiles that are not on
    // its own line.
    rockets.push_back(FlyRocket(board, flight, combo.Blasted, blast));
  }
  co_await WhenAll(std::move(rockets));
}

// One rocket flies along the row and one along the column of the swipe's end. Both start together,
// and the longer flight decides when the animation ends.
Task<> PlayDoubleRocket(BoardAnimationController& board, const TriggerComboCommand& combo,
                        Blast& blast) {
  board.Announce(BoardAnimation::Rocket);
  ShowFlash(board, board.Grid().GetPositionByIndex(combo.EndTile), 420);
  std::vector<Task<>> rockets;
  for (const EItemType rocket : {EItemType::HorizontalRocket, EItemType::VerticalRocket}) {
    const RocketFlight flight{rocket, combo.EndTile, 0.16s};
    rockets.push_back(FlyRocket(board, flight, combo.Blasted, blast));
  }
  co_await WhenAll(std::move(rockets));
}

/// The two super stones circle around each other, faster and faster, throw bolts at more and more
/// tiles, and take the whole board with them.
Task<> PlayDoubleSuperStone(BoardAnimationController& board, const TriggerComboCommand& combo,
                            Blast& blast) {
  // Darkness, growth, circling and bolts all share this length, so that they end at the same
  // moment as the flash.
  constexpr Seconds Gathering{3};
  constexpr int BoltCount = 40;
  board.Announce(BoardAnimation::SuperStone);
  const Vector2 start = board.Grid().GetPositionByIndex(combo.StartTile);
  const Vector2 end = board.Grid().GetPositionByIndex(combo.EndTile);
  const Vector2 middle = Lerp(start, end, 0.5f);
  board.Effects().Darken(Gathering);
  Prop one = ShowSuperStone(board, start, Gathering);
  Prop other = ShowSuperStone(board, end, Gathering);

  Sequence gathering;
  // The callbacks of this sequence refer to locals of the coroutine. They stay valid because the
  // coroutine waits for the sequence to end before it goes on.
  gathering.Append(Tween::Value(0, 1, Gathering, [&](float part) {
    constexpr float Turns = 5;
    // The square makes the stones speed up steadily: after half of the time they have made 1.25
    // turns, at the end 5. Each stone is turned as an offset from the middle, so it keeps its
    // distance from it.
    const Affine turned = Affine::Make(middle, 360 * Turns * part * part, {1, 1});
    one->SetPosition(turned * (start - middle));
    other->SetPosition(turned * (end - middle));
  }));
  for (int bolt = 0; bolt < BoltCount; ++bolt) {
    // The root brings the bolts closer together toward the end. With 44 below the line, bolt 0
    // strikes at about 0.90 s and bolt 1 at 1.01 s, but the last two are just 0.035 s apart. The
    // 4.0 also keeps the division from being one of integers, which would give 0 for every bolt.
    gathering.At(Gathering * std::sqrt((bolt + 4.0) / (BoltCount + 4)), [&] {
      // These tiles are picked for looks and are not hit. The real hits come from the combo's list
      // after the flash.
      const int tile = Random::ForLooks().Range(0, MatchGrid.TileCount());
      const Vector2 struck = board.Grid().GetPositionByIndex(tile);
      board.Effects().Bolts().Strike({.from = middle, .to = struck, .life = 0.4s});
      board.Effects().ShowLight(struck, {}, 260);
    });
  }
  // Linear leaves the speeding up to the square and the root above.
  co_await board.EndOf(gathering.SetEase(Ease::Linear));

  one.Hide();
  other.Hide();
  for (const Seconds time : {0.2s, 1.0s}) board.AnnounceAfter(time, BoardAnimation::Impact);
  ShowFlash(board, middle, 2400);
  board.Shake(20, 0.5s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.2s);
}

/// Three propellers rise, one after the other.
Task<> PlayDoublePropeller(BoardAnimationController& board, const TriggerComboCommand& combo,
                           Blast& blast) {
  constexpr std::size_t PropellerCount = 3;
  board.Announce(BoardAnimation::Propeller);
  const Vector2 start = board.Grid().GetPositionByIndex(combo.EndTile);
  ShowFlash(board, start, 420);
  std::vector<Prop> propellers;
  while (propellers.size() < PropellerCount) {
    Object& propeller = *propellers.emplace_back(ShowPropeller(board, start));
    // The size already counts the new propeller, so the angles are 90, 210 and 330 degrees: one
    // above the start and two below it, each half a unit away.
    const float side = 120.0f * static_cast<float>(propellers.size()) - 30;
    Tween::Move(propeller, start + Affine::Make({}, side, {0.5f, 0.5f}).x_axis, 0.1s);
  }
  co_await board.Pause(0.1s);

  // The last three tiles are the propellers' targets, and those before them are hit at once. Of 7
  // tiles, 0 to 3 are hit here and 6, 5 and 4 get a propeller. The minimum keeps the unsigned
  // difference from wrapping around when there are fewer than three.
  const std::size_t around = combo.Blasted.size() - std::min(combo.Blasted.size(), PropellerCount);
  blast.Hit(std::span(combo.Blasted).first(around));
  std::vector<Task<>> flights;
  // Goes from the back of the list down to `around`. Each round moves the last propeller into its
  // flight and then drops the emptied entry, so both lists shrink in step.
  for (std::size_t next = combo.Blasted.size(); next-- > around; propellers.pop_back()) {
    const int target = combo.Blasted[next].TileIndex;
    flights.push_back(SendPropeller(board, std::move(propellers.back()), target, blast));
    co_await board.Pause(0.1s);
  }
  co_await WhenAll(std::move(flights));
  co_await board.Pause(0.2s);
}

/// The propeller carries the other power-up away, and sets it off where it lands.
Task<> PlayPropellerAndPowerUp(BoardAnimationController& board, const TriggerComboCommand& combo,
                               EItemType carried, Blast& blast) {
  board.Announce(BoardAnimation::Propeller);
  // The last tile is the target and the others lie around the start, so the list must not be
  // empty. The call of `first` below relies on this as well.
  const int target = combo.Blasted.back().TileIndex;
  const Vector2 start = board.Grid().GetPositionByIndex(combo.EndTile);
  const Vector2 end = board.Grid().GetPositionByIndex(target);
  // The carried power-up will take this stone's place. Off the board, no other blast can hit it.
  const Ref<Item> stone = board.Registry().RemoveItemByIndex(target);
  Prop mark = MarkTarget(board, target);
  Prop package = board.Effects().Show(LookOf(carried).Picture, start, {SortingLayer::UI, 2});
  Prop propeller = ShowPropeller(board, start);
  propeller.Picture().SetSharpUpTo(1.8f);
  Tween::Scale(*propeller, 1.8f, 0.2s).SetEase(Ease::OutBack);  // to be seen behind its load
  ShowFlash(board, start, 420);
  co_await board.Pause(0.1s);

  blast.Hit(std::span(combo.Blasted).first(combo.Blasted.size() - 1));
  co_await board.Pause(0.1s);

  // Both start at the same place and have the same way, so they stay together and it is enough to
  // wait for one of them.
  FlyAway(*package, end);
  co_await board.EndOf(FlyAway(*propeller, end));
  mark.Hide();
  package.Hide();
  propeller.Hide();
  ShowLanding(board, end);
  board.Announce(BoardAnimation::Impact);
  board.AnnounceAfter(2s, BoardAnimation::Impact);
  // The tile may have had no stone. What was taken off before the flight goes back to the factory
  // here, just before its place is filled.
  if (stone) board.Factory().Release(*stone);
  // The target is left out of the blast above, so its obstacle is hit here by itself. Then the
  // power-up is put down, and last it is set off.
  board.HitObstacle(target);
  PutPowerUp(board, carried, target);
  blast.SetOff(target);
  co_await board.Pause(0.2s);
}

/// All stones of a color turn into the other power-up, and go off.
Task<> PlaySuperStoneAndPowerUp(BoardAnimationController& board, const TriggerComboCommand& combo,
                                Blast& blast) {
  board.Announce(BoardAnimation::SuperStone);
  const Vector2 start = board.Grid().GetPositionByIndex(combo.EndTile);
  // The charging takes as long as the two waits below together: 0.1 s and 1.5 s.
  Prop charging = ShowSuperStone(board, start, 1.6s);
  co_await board.Pause(0.1s);
  co_await StrikeStones(board, start, combo.Blasted, 1.5s);

  charging.Hide();
  ShowFlash(board, start, 700);
  for (const PowerUpBlastData& stone : combo.Blasted) {
    // A stone on a blocked tile can't be swapped for a power-up, so its tile is hit instead.
    if (board.Model().IsTileBlocked(stone.TileIndex)) {
      blast.Hit(stone.TileIndex);
    } else {
      // Each tile that isn't blocked must still have its item here, because the result is used
      // directly. Its place and type are read before it is released.
      Item& old = *board.Registry().RemoveItemByIndex(stone.TileIndex);
      board.Effects().ShowBlast(old.Owner().Position(), old.ItemType());
      board.Factory().Release(old);
      // The type in the blast data is that of the new power-up, while the old item's type was used
      // for the burst above.
      PutPowerUp(board, stone.ItemType, stone.TileIndex);
    }
  }
  // Gives the new power-ups the 0.2 s they need to grow before they are hit.
  co_await board.Pause(0.2s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.3s);
}

}  // namespace

// The command and the callback are taken by value, so that they live in this coroutine's frame.
// The animations below hold references to the command and to the blast.
Task<> PlayCombo(BoardAnimationController& board, TriggerComboCommand combo,
                 PowerUpReached reached) {
  Blast blast(board, std::move(reached));
  // The combo's type comes from what is taken off the two tiles, as the command is not asked for
  // it.
  const EItemType item1 = board.TakeOff(combo.StartTile);
  const EItemType item2 = board.TakeOff(combo.EndTile);
  const EComboType type = ComboUtils::GetComboType(item1, item2);
  // These two burst after 0.6 s and 3 s of gathering, so a blast announced at the start would come
  // too early for them.
  const bool gathers_first = type == EComboType::DoubleBomb || type == EComboType::DoubleSuperStone;
  if (!gathers_first) board.Announce(BoardAnimation::Blast);
  switch (type) {
    case EComboType::DoubleBomb:
      // Awaiting here, rather than handing the task on, keeps `blast` alive until the animation is
      // over. The same holds for each case below.
      co_return co_await PlayDoubleBomb(board, combo, blast);
    case EComboType::BombAndHorizontalRocket:
      co_return co_await PlayBombAndRocket(board, combo, EItemType::HorizontalRocket, blast);
    case EComboType::BombAndVerticalRocket:
      co_return co_await PlayBombAndRocket(board, combo, EItemType::VerticalRocket, blast);
    case EComboType::PropellerAndPowerUp:
      // Either of the two may be the propeller, and the other one is its load.
      co_return co_await PlayPropellerAndPowerUp(
          board, combo, item1 == EItemType::Propeller ? item2 : item1, blast);
    case EComboType::DoublePropeller:
      co_return co_await PlayDoublePropeller(board, combo, blast);
    case EComboType::DoubleRocket:
      co_return co_await PlayDoubleRocket(board, combo, blast);
    case EComboType::SuperStoneAndPowerUp:
      co_return co_await PlaySuperStoneAndPowerUp(board, combo, blast);
    case EComboType::DoubleSuperStone:
      co_return co_await PlayDoubleSuperStone(board, combo, blast);
    case EComboType::None:
      break;
  }
}

}  // namespace Glintara::Views::Game
