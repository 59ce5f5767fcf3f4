#include "game/board/effects/combos.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>
#include <vector>

#include "engine/runtime/random.h"
#include "engine/stage/tweens/tween.h"
#include "game/board/effects/flights.h"
#include "game/board/view/item_look.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

namespace {

/// A propeller that goes up and aside first, then straight to its target.
Tween FlyAway(Object& flying, Vector2 to) {
  constexpr Seconds PerUnit{0.09};
  const Vector2 waypoint = flying.Position() + Vector2{2, 2};
  return Sequence()
      .Append(Tween::Move(flying, waypoint, 0.25s))
      .Append(Tween::Move(flying, to, PerUnit * (to - waypoint).Length()).SetEase(Ease::InOutSine));
}

Task<> SendPropeller(BoardAnimationController& board, Prop propeller, int target, Blast& blast) {
  const Vector2 to = board.Grid().GetPositionByIndex(target);
  board.Announce(BoardAnimation::Impact);
  Prop mark = MarkTarget(board, target);
  co_await board.EndOf(FlyAway(*propeller, to));
  mark.Hide();
  propeller.Hide();
  ShowLanding(board, to);
  board.Announce(BoardAnimation::Impact);
  board.AnnounceAfter(2s, BoardAnimation::Impact);
  blast.Hit(target);
}

void PutPowerUp(BoardAnimationController& board, EItemType power_up, int tile) {
  Object& item = board.AddItem(power_up, tile).Owner();
  item.SetScale(0.6f);
  Tween::Scale(item, 1, 0.2s).SetEase(Ease::OutBack);
}

}  // namespace

Task<> PlayDoubleBomb(BoardAnimationController& board, const TriggerComboCommand& combo,
                      Blast& blast) {
  board.Announce(BoardAnimation::Bomb);
  for (const Seconds time : {0.0s, 0.6s, 1.5s}) {
    board.AnnounceAfter(time, BoardAnimation::HeavyImpact);
  }
  const Vector2 place = board.Grid().GetPositionByIndex(combo.EndTile);
  Prop swelling = board.Effects().Show("power_bomb", place);
  swelling.Picture().SetSharpUpTo(2.6f);
  Tween::Scale(*swelling, 2.6f, 0.6s).SetEase(Ease::InOutBack);
  Tween::ShakePosition(*swelling, 0.1f, 0.6s, {.fades_out = false});
  co_await board.Pause(0.6s);

  swelling.Hide();
  ShowFlash(board, place, 1100);
  board.Effects().ShowExplosion(place, 720);
  board.Shake(16, 0.4s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.35s);
}

Task<> PlayBombAndRocket(BoardAnimationController& board, const TriggerComboCommand& combo,
                         EItemType rocket, Blast& blast) {
  board.Announce(BoardAnimation::Bomb);
  board.Announce(BoardAnimation::Rocket);
  board.Effects().ShowExplosion(board.Grid().GetPositionByIndex(combo.EndTile), 400);
  board.Shake(8, 0.25s);

  const Cell center = MatchGrid.CellOf(combo.EndTile);
  const bool is_horizontal = rocket == EItemType::HorizontalRocket;
  std::vector<Task<>> rockets;
  for (const int aside : {0, 1, -1}) {
    const Cell start = center + (is_horizontal ? Cell{0, aside} : Cell{aside, 0});
    if (!MatchGrid.Contains(start)) continue;
    const RocketFlight flight{rocket, MatchGrid.IndexOf(start), 0.1s, false};
    rockets.push_back(FlyRocket(board, flight, combo.Blasted, blast));
  }
  co_await WhenAll(std::move(rockets));
}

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
  gathering.Append(Tween::Value(0, 1, Gathering, [&](float part) {
    constexpr float Turns = 5;
    const Affine turned = Affine::Make(middle, 360 * Turns * part * part, {1, 1});
    one->SetPosition(turned * (start - middle));
    other->SetPosition(turned * (end - middle));
  }));
  for (int bolt = 0; bolt < BoltCount; ++bolt) {
    gathering.At(Gathering * std::sqrt((bolt + 4.0) / (BoltCount + 4)), [&] {
      const int tile = Random::Current().Range(0, MatchGrid.TileCount());
      const Vector2 struck = board.Grid().GetPositionByIndex(tile);
      board.Effects().Bolts().Strike({.from = middle, .to = struck, .life = 0.4s});
      board.Effects().ShowLight(struck, {}, 260);
    });
  }
  co_await board.EndOf(gathering.SetEase(Ease::Linear));

  one.Hide();
  other.Hide();
  for (const Seconds time : {0.2s, 1.0s}) board.AnnounceAfter(time, BoardAnimation::Impact);
  ShowFlash(board, middle, 2400);
  board.Shake(20, 0.5s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.2s);
}

Task<> PlayDoublePropeller(BoardAnimationController& board, const TriggerComboCommand& combo,
                           Blast& blast) {
  constexpr std::size_t PropellerCount = 3;
  board.Announce(BoardAnimation::Propeller);
  const Vector2 start = board.Grid().GetPositionByIndex(combo.EndTile);
  ShowFlash(board, start, 420);
  std::vector<Prop> propellers;
  while (propellers.size() < PropellerCount) {
    Object& propeller = *propellers.emplace_back(ShowPropeller(board, start));
    const float side = 120.0f * static_cast<float>(propellers.size()) - 30;
    Tween::Move(propeller, start + Affine::Make({}, side, {0.5f, 0.5f}).x_axis, 0.1s);
  }
  co_await board.Pause(0.1s);

  const std::size_t around = combo.Blasted.size() - std::min(combo.Blasted.size(), PropellerCount);
  blast.Hit(std::span(combo.Blasted).first(around));
  std::vector<Task<>> flights;
  for (std::size_t next = combo.Blasted.size(); next-- > around; propellers.pop_back()) {
    const int target = combo.Blasted[next].TileIndex;
    flights.push_back(SendPropeller(board, std::move(propellers.back()), target, blast));
    co_await board.Pause(0.1s);
  }
  co_await WhenAll(std::move(flights));
  co_await board.Pause(0.2s);
}

Task<> PlayPropellerAndPowerUp(BoardAnimationController& board, const TriggerComboCommand& combo,
                               EItemType carried, Blast& blast) {
  board.Announce(BoardAnimation::Propeller);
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

  FlyAway(*package, end);
  co_await board.EndOf(FlyAway(*propeller, end));
  mark.Hide();
  package.Hide();
  propeller.Hide();
  ShowLanding(board, end);
  board.Announce(BoardAnimation::Impact);
  board.AnnounceAfter(2s, BoardAnimation::Impact);
  if (stone) board.Factory().Release(*stone);
  board.HitObstacle(target);
  PutPowerUp(board, carried, target);
  blast.SetOff(target);
  co_await board.Pause(0.2s);
}

Task<> PlaySuperStoneAndPowerUp(BoardAnimationController& board, const TriggerComboCommand& combo,
                                Blast& blast) {
  board.Announce(BoardAnimation::SuperStone);
  const Vector2 start = board.Grid().GetPositionByIndex(combo.EndTile);
  Prop charging = ShowSuperStone(board, start, 1.6s);
  co_await board.Pause(0.1s);
  StrikeStones(board, start, combo.Blasted, 1.5s);
  co_await board.Pause(1.5s);

  charging.Hide();
  ShowFlash(board, start, 700);
  for (const PowerUpBlastData& stone : combo.Blasted) {
    if (board.Model().IsTileBlocked(stone.TileIndex)) {
      blast.Hit(stone.TileIndex);
    } else {
      Item& old = *board.Registry().RemoveItemByIndex(stone.TileIndex);
      board.Effects().ShowBlast(old.Owner().Position(), old.ItemType());
      board.Factory().Release(old);
      PutPowerUp(board, stone.ItemType, stone.TileIndex);
    }
  }
  co_await board.Pause(0.2s);
  blast.Hit(combo.Blasted);
  co_await board.Pause(0.3s);
}

}  // namespace Glintara::Views::Game
