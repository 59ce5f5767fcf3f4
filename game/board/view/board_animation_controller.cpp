/*
 * Shows a board as items and obstacles, and plays moves on it as tweens. Show has to come first:
 * it copies the board into `_model` and builds `_registry` on that copy, and the animations use
 * both without a check. Taking an item out of the registry empties its tile in the model too, so
 * the model is often ahead of the picture. Matches, merges and blasts pass through HitObstacle,
 * whose result decides whether the stone below is reached. Stones taken out of the registry stay
 * on the screen until they go back to `_factory`.
 */
#include "game/board/view/board_animation_controller.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <variant>
#include <vector>

#include "engine/runtime/random.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tweens.h"
#include "game/board/view/falling_items.h"
#include "game/board/view/item_look.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/moves/combo_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Core::Match3;

const LayoutTag<BoardAnimationController> Tag("BoardAnimationController");

void BoardAnimationController::Bind(Fields&) {
  _upper_edge->SetEnabled(false);
}

/// While nothing moves, a stone glints every few seconds.
void BoardAnimationController::OnUpdate() {
  constexpr Seconds BetweenGlints{4};
  if (!_model || !IsReady()) {
    _rest = 0s;
    return;
  }
  _rest += Clock::Current().DeltaTime();
  if (_rest < BetweenGlints) return;
  _rest = 0s;
  const int tile = Random::ForLooks().Range(0, MatchGrid.TileCount());
  if (!_model->IsTileBlocked(tile)) {
    _effects->ShowGlint(_grid->GetPositionByIndex(tile) + Vector2{-0.25f, 0.3f});
  }
}

/// Moves the frame with the stones when they shake: it lies on a canvas, which doesn't shake.
void BoardAnimationController::OnLateUpdate() {
  // The sign is turned because a camera that moves right makes the stones seem to move left. With
  // the eye 0.1 to the right, the frame goes 0.1 * CanvasUnits to the left.
  _frame->SetAnchoredPosition(_eye->AnchoredPosition() * -GridBuilder::CanvasUnits);
}

void BoardAnimationController::Show(const Board& board) {
  // Items of an earlier board go back to the factory through the old registry, so this has to
  // happen before `_registry` is built anew. On the first call there is no registry, and the loop
  // ends at once.
  for (const int tile : MatchGrid.AllTiles()) {
    if (!_registry) break;
    if (const Ref<Item> old = _registry->GetItemByIndex(tile)) _factory->Release(*old);
    _obstacles->Hide(tile);
  }
  _model = board;
  _registry.emplace(*_model);
  for (const int tile : MatchGrid.AllTiles()) {
    const Tile& shown = board.Tiles()[static_cast<std::size_t>(tile)];
    if (shown.HasItem()) AddItem(shown.ItemType, tile);
    _obstacles->Show(shown.ObstacleType, tile, _grid->GetPositionByIndex(tile));
  }
}

Item& BoardAnimationController::AddItem(EItemType item_type, int tile) {
  Item& item = _factory->Get(item_type, _grid->GetPositionByIndex(tile));
  _registry->SetItemAtIndex(tile, item);
  return item;
}

void BoardAnimationController::DecreaseAnimationLock() {
  _animation_lock = std::max(_animation_lock - 1, 0);
}

Vector2 BoardAnimationController::PlaceOfBooster(EBoosterType booster) const {
  // The flag serves as the index: false is 0, the rival's icons, and true is 1, the player's.
  // SetBoosterIcons stores them in that order.
  const BoosterIcons& icons = _booster_icons[_is_my_turn];
  const auto& icon = BoosterUtils::IsAttackBooster(booster) ? icons.Attack : icons.Score;
  if (icon) return icon->Position();
  // No icon on the screen shows this booster, so it comes from beyond the board.
  constexpr float Beyond = 9;
  return _grid->Owner().Position() + Vector2{0, _is_my_turn ? -Beyond : Beyond};
}

Task<> BoardAnimationController::Pause(Seconds duration) {
  co_await Delay(duration);
}

Task<> BoardAnimationController::EndOf(Tween tween) {
  co_await tween.LinkTo(*this);
}

// Expects an item on both tiles. The registry swaps them before the tweens begin, so from then on
// lookups by tile give the result of the move, not what is seen halfway.
Task<> BoardAnimationController::PlayValidSwipeAnimation(int start_tile, int end_tile) {
  _animation_started.Call(BoardAnimation::ValidSwipe);
  Item& moved = *_registry->GetItemByIndex(start_tile);
  Item& other = *_registry->GetItemByIndex(end_tile);
  // In a combo the other item stays in place and swells while the moved one comes to lie on it.
  // Two super stones are shown as a plain swap, whatever their combo type.
  const bool is_combo =
      ComboUtils::GetComboType(moved.ItemType(), other.ItemType()) != EComboType::None &&
      (moved.ItemType() != EItemType::SuperStone || other.ItemType() != EItemType::SuperStone);
  const Vector2 start = _grid->GetPositionByIndex(start_tile);
  const Vector2 end = _grid->GetPositionByIndex(end_tile);
  _registry->SwapItems(start_tile, end_tile);
  ShowOpponentHand(start, end);

  moved.SetSortingOrder(1);
  if (is_combo) {
    Tween::Scale(moved.Owner(), 1.4f, SwipeTime() / 2).SetLoops(2, Loop::ThereAndBack);
  } else {
    Tween::Move(other.Owner(), start, SwipeTime()).SetEase(Ease::InOutSine);
  }
  co_await EndOf(Tween::Move(moved.Owner(), end, SwipeTime()).SetEase(Ease::InOutSine));
  moved.SetSortingOrder(0);
}

// The registry stays as it is, as both items end where they began. Two loops make it last twice
// SwipeTime: 0.35 s for the player, 0.7 s for the rival.
Task<> BoardAnimationController::PlayInvalidSwipeAnimation(int start_tile, int end_tile) {
  _animation_started.Call(BoardAnimation::InvalidSwipe);
  Item& moved = *_registry->GetItemByIndex(start_tile);
  Item& other = *_registry->GetItemByIndex(end_tile);
  const Vector2 start = _grid->GetPositionByIndex(start_tile);
  const Vector2 end = _grid->GetPositionByIndex(end_tile);
  ShowOpponentHand(start, end);

  const auto there_and_back = [this](Item& item, Vector2 to) {
    return Tween::Move(item.Owner(), to, SwipeTime())
        .SetEase(Ease::InOutSine)
        .SetLoops(2, Loop::ThereAndBack);
  };
  moved.SetSortingOrder(1);
  there_and_back(other, start);
  co_await EndOf(there_and_back(moved, end));
  moved.SetSortingOrder(0);
}

void BoardAnimationController::ShowOpponentHand(Vector2 from, Vector2 to) {
  if (_is_my_turn) return;
  constexpr Vector2 FromFingerTip{0.7f, -1.5f};
  constexpr float Size = 0.8f;
  Object& hand = *_opponent_hand;
  // A hand lives for 0.75 s, 0.35 s of moving and 0.4 s of shrinking, and nobody waits for it. The
  // next swipe may come sooner, and the old tweens would then pull at the same object.
  Tweens::Kill(&hand);
  hand.SetPosition(from + FromFingerTip);
  hand.SetScale(0);
  hand.SetActive(true);
  Tween::Scale(hand, Size, 0.08s);
  Tween::Move(hand, to + FromFingerTip, SwipeTime()).SetEase(Ease::InOutSine);
  Tween::Scale(hand, 0, 0.4s).SetDelay(SwipeTime()).SetEase(Ease::InBack);
}

Task<> BoardAnimationController::PlayMatchAnimation(MatchResult match) {
  _animation_started.Call(BoardAnimation::Match);
  std::vector<Ref<Item>> broken;
  std::vector<Ref<Item>> lost;  // stones that mines have taken
  for (const int tile : match.CoveredTiles()) {
    const EObstacleType obstacle = HitObstacle(tile);
    if (ObstacleUtils::BlocksTile(obstacle)) continue;
    const Ref<Item> stone = _registry->RemoveItemByIndex(tile);
    if (!stone) continue;
    Tween::Scale(stone->Owner(), 1.12f, 0.05s);
    (obstacle == EObstacleType::Mine ? lost : broken).push_back(stone);
  }
  co_await Pause(0.05s);
  for (const Ref<Item>& stone : broken) Break(*stone);
  for (const Ref<Item>& stone : lost) _factory->Release(*stone);
  co_await Pause(0.15s);
}

Task<> BoardAnimationController::PlayMergeAnimation(MatchResult merge) {
  _animation_started.Call(BoardAnimation::Merge);
  const Vector2 pivot = _grid->GetPositionByIndex(merge.PivotTile);
  std::vector<Ref<Item>> merged;
  for (const int tile : merge.CoveredTiles()) {
    const EObstacleType obstacle = HitObstacle(tile);
    // A stone on the pivot goes even from under ice or ivy, because the power-up takes that tile.
    if (ObstacleUtils::BlocksTile(obstacle) && tile != merge.PivotTile) continue;
    const Ref<Item> stone = _registry->RemoveItemByIndex(tile);
    if (!stone) continue;
    // Collect finds the tile from the stone's position, so it has to come before the stones move:
    // at the end they all lie on the pivot.
    Collect(*stone);
    if (tile == merge.PivotTile) Tween::Scale(stone->Owner(), 1.3f, 0.024s).SetDelay(0.024s);
    Tween::Move(stone->Owner(), pivot, 0.168s).SetDelay(0.024s).SetEase(Ease::InQuad);
    merged.push_back(stone);
  }
  Object& power_up = AddItem(merge.SpawnedItem, merge.PivotTile).Owner();
  power_up.SetScale(0);
  Tween::Scale(power_up, 1, 0.092s).SetDelay(0.1s).SetEase(Ease::Linear);

  // Both movements end now: the stones at 0.024 + 0.168 s, the growth of the power-up at 0.1 +
  // 0.092 s.
  co_await Pause(0.192s);
  for (const Ref<Item>& stone : merged) _factory->Release(*stone);
  _effects->ShowMerge(pivot);
  // The growth may still have its last frame to go, and would write over the scale of the pulse.
  Tweens::Kill(&power_up);
  power_up.SetScale(1);
  Tween::Scale(power_up, 1.15f, 0.1s).SetLoops(2, Loop::ThereAndBack);
  co_await Pause(0.024s);
}

// The span is read to its end before the first wait, in the order of the log: a shift may start
// from a tile that an earlier one has filled.
Task<> BoardAnimationController::PlayFallAnimation(std::span<const BoardCommand> falls) {
  FallingItems falling(*_grid);
  for (const BoardCommand& fall : falls) {
    if (const auto* spawn = std::get_if<SpawnCommand>(&fall)) {
      falling.Enter(AddItem(spawn->Item, spawn->Tile), spawn->Tile);
    } else {
      const auto& [from_tile, to_tile] = std::get<ShiftCommand>(fall);
      Item& item = *_registry->RemoveItemByIndex(from_tile);
      _registry->SetItemAtIndex(to_tile, item);
      falling.Fall(item, from_tile, to_tile);
    }
  }
  // All stones fall with the same acceleration. A fall through the whole board takes as long as its
  // rows do at `MoveDuration` each.
  const float rows = falling.End();
  const auto whole_board = static_cast<float>(MatchGrid.RowCount);
  // With equal acceleration, time grows with the root of the distance. On 8 rows, a full fall
  // takes 0.043 * 8 = 0.344 s, and a fall of 2 rows 0.344 * sqrt(2 / 8) = 0.172 s. InQuad below
  // gives the acceleration.
  const Seconds duration = MoveDuration * whole_board * std::sqrt(rows / whole_board);
  const auto fall = [&falling](float time) { falling.MoveTo(time); };
  _upper_edge->SetEnabled(true);  // hides new stones until they come out below it
  co_await EndOf(Tween::Value(0, rows, duration, fall).SetEase(Ease::InQuad));
  _upper_edge->SetEnabled(false);
}

Task<> BoardAnimationController::PlayShuffleAnimation(ShuffleCommand shuffle) {
  _animation_started.Call(BoardAnimation::Shuffle);
  std::vector<Ref<Item>> shuffled;
  for (const int tile : MatchGrid.AllTiles()) {
    const EItemType item_type = shuffle.Tiles[static_cast<std::size_t>(tile)].ItemType;
    const Ref<Item> item = _registry->GetItemByIndex(tile);
    if (!item || !ItemUtils::HasColor(item_type) || _model->IsTileBlocked(tile)) continue;
    // The model takes the new type now, while the item keeps its old look until it has shrunk at
    // 0.23 + 0.2 = 0.43 s.
    _model->SetItemAtIndex(tile, item_type);
    Tween::Scale(item->Owner(), 0, 0.2s).SetDelay(0.23s).SetEase(Ease::InBack);
    shuffled.push_back(item);
  }

  ShowWords(*_shuffle_text, 0.63s);
  co_await Pause(0.43s);
  for (const Ref<Item>& item : shuffled) {
    const int tile = _grid->GetIndexByPosition(item->Owner().Position());
    item->SetItemType(_model->GetItemAtIndex(tile));
    _effects->ShowMerge(item->Owner().Position(), 120);
    Tween::Scale(item->Owner(), 1, 0.2s).SetEase(Ease::OutBack);
  }
  co_await Pause(0.2s);
}

// `duration` covers the whole show, shrinking included: words for 1.5 s begin to go at 1.3 s.
// Below 0.5 s, growing and shrinking would overlap. The call doesn't wait.
void BoardAnimationController::ShowWords(Object& words, Seconds duration) {
  constexpr Seconds Going{0.2};
  Tweens::Kill(&words);
  Tween::Scale(words, 1, 0.3s).SetEase(Ease::OutBack);
  Tween::Scale(words, 0, Going).SetDelay(duration - Going).SetEase(Ease::InBack);
}

void BoardAnimationController::AnnounceAfter(Seconds time, BoardAnimation animation) {
  Tween::After(time, [this, animation] { Announce(animation); }).LinkTo(*this);
}

void BoardAnimationController::TryToBlast(int tile, const std::function<void(int tile)>& reach) {
  Announce(BoardAnimation::Impact);
  const EObstacleType obstacle = HitObstacle(tile);
  if (ObstacleUtils::BlocksTile(obstacle)) return;
  const EItemType item_type = _model->GetItemAtIndex(tile);
  // The power-up stays in the registry; TakeOff removes it when it goes off. Even on a mine it is
  // still reached.
  if (ItemUtils::HasPowerUp(item_type)) return reach(tile);
  const Ref<Item> stone = _registry->RemoveItemByIndex(tile);
  if (!stone) return;
  if (obstacle == EObstacleType::Mine) return _factory->Release(*stone);
  Break(*stone);
}

/// The stone bursts, and counts for the player.
void BoardAnimationController::Break(Item& stone) {
  _animation_started.Call(BoardAnimation::Blast);
  _effects->ShowBlast(stone.Owner().Position(), stone.ItemType());
  Collect(stone);
  _factory->Release(stone);
}

void BoardAnimationController::Collect(const Item& stone) {
  const Vector2 place = stone.Owner().Position();
  if (_earning.Contains(_grid->GetIndexByPosition(place))) {
    _stone_collected.Call(place, stone.ItemType());
  }
}

EItemType BoardAnimationController::TakeOff(int tile) {
  // Read first, because RemoveItemByIndex empties the tile in the model. Unlike in TryToBlast, an
  // obstacle that blocks the tile doesn't keep the item.
  const EItemType power_up = _model->GetItemAtIndex(tile);
  HitObstacle(tile);
  if (const Ref<Item> item = _registry->RemoveItemByIndex(tile)) _factory->Release(*item);
  return power_up;
}

EObstacleType BoardAnimationController::HitObstacle(int tile) {
  const EObstacleType obstacle = RemoveObstacle(tile);
  if (obstacle == EObstacleType::Mine) {
    constexpr Seconds TimeToRead{1.5};
    ShowWords(*_mine_text, TimeToRead);
    // Doesn't wait, so stones can fall meanwhile. The lock lies in the model and not in
    // `_animation_lock`: IsReady turns false, but IsAnimating doesn't turn true.
    LockTileForSeconds(TimeToRead);
  }
  return obstacle;
}

EObstacleType BoardAnimationController::RemoveObstacle(int tile) {
  const EObstacleType obstacle = _model->GetObstacleAtIndex(tile);
  if (obstacle == EObstacleType::None) return obstacle;
  _model->RemoveObstacleAtIndex(tile);
  _obstacles->Hide(tile);
  _effects->ShowCrash(_grid->GetPositionByIndex(tile), obstacle);
  if (obstacle == EObstacleType::Mine) Shake(8, 0.25s);
  return obstacle;
}

void BoardAnimationController::PutObstacle(EObstacleType obstacle, int tile) {
  // Not HitObstacle: a mine that is replaced crashes and shakes the view, but shows no words and
  // locks nothing.
  RemoveObstacle(tile);
  _model->SetObstacle(tile, obstacle);
  _obstacles->Show(obstacle, tile, _grid->GetPositionByIndex(tile));
}

void BoardAnimationController::LockTileForSeconds(Seconds duration) {
  _model->LockAllTiles();
  Tween::After(duration, [this] { _model->UnlockAllTiles(); }).LinkTo(*this);
}

void BoardAnimationController::PlayWave() {
  for (const int tile : MatchGrid.AllTiles()) {
    const Ref<Item> item = _registry->GetItemByIndex(tile);
    if (item) Tween::PunchScale(item->Owner(), {0.12f, 0.12f}, 0.25s).SetDelay(0.01s * tile);
  }
}

Task<> BoardAnimationController::PlayFarewell() {
  constexpr Seconds Turn{0.25};
  constexpr Seconds BetweenStones{0.01};
  for (const int tile : MatchGrid.AllTiles()) {
    const Ref<Item> item = _registry->GetItemByIndex(tile);
    if (!item) continue;
    const Seconds start = BetweenStones * tile;
    Tween::PunchScale(item->Owner(), {0.2f, 0.2f}, Turn).SetDelay(start);
    Tween::RotateBy(item->Owner(), -360, Turn).SetDelay(start).OnComplete([this, item] {
      item->SetItemType(EItemType::Blue);
      _effects->ShowLight(item->Owner().Position(), LookOf(EItemType::Blue).Light, 200);
    });
  }
  // On 64 tiles this is 0.89 s. The last stone starts at 0.63 s and is done at 0.88 s, so all
  // turns fit in.
  co_await Pause(BetweenStones * MatchGrid.TileCount() + Turn);
}

void BoardAnimationController::ShakeItems(float strength, Seconds duration) {
  for (const int tile : MatchGrid.AllTiles()) {
    const Ref<Item> item = _registry->GetItemByIndex(tile);
    if (item) Tween::ShakePosition(item->Owner(), strength, duration);
  }
}

void BoardAnimationController::Shake(float strength, Seconds duration) {
  Tween::ShakePosition(*_eye, strength * Sprite::PictureUnit, duration);
}

}  // namespace Glintara::Views::Game
