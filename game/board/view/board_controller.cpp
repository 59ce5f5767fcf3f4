/*
 * Turns touches on the board into plays and hands them to the listeners of `_played`. CheckSwipe
 * makes a move of a touch, with equal start and end for a tap, and Do sends it to Swipe or Tap,
 * which lead to Play outside the tutorial. Play closes the board to further moves until SetTurn
 * opens it again. A move made in between is kept in `_early_move`, and SetTurn tries it.
 * Initialize has to run before a turn is set or a move played, as these use `_match` and `_moves`
 * unchecked.
 */
#include "game/board/view/board_controller.h"

#include <cmath>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/tap.h"
#include "game/match3/moves/booster_type.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;

const LayoutTag<BoardController> Tag("BoardController");

void BoardController::Bind(Fields&) {
  _animations = Owner().Get<BoardAnimationController>();
}

void BoardController::OnEnable() {
  UntilDisabled() += _touch_area->OnTouch([this](const Touch& touch) { CheckSwipe(touch); });
}

void BoardController::Initialize(Data::GameManager& match) {
  _match = &match;
  Board& board = match.Board();
  const Data::GameData& data = match.Data();
  const MeterCounts& meter_sizes = data.ActivationCosts.at(data.MyPosition);
  _moves.emplace(board, MoveSettings{data.ColorWeights, data.ScoreMultiplier, meter_sizes},
                 Clock::Current(), Random::Current());
  _animations->Show(board);
  SetTurn();
  EnableTouch();
}

bool BoardController::IsMyTurn() const {
  return _is_touch_enabled && _match && _match->IsMyTurn() && !_match->IsGameOver();
}

bool BoardController::IsMoveDue() const {
  return IsMyTurn() && !_is_time_up && _match->HasMoves();
}

bool BoardController::IsInteractable() const {
  return IsMoveDue() && _match->Data().IsTurnStarted && _can_move;
}

// True between the player's own plays, for example: Play has cleared `_can_move`, but the match
// still has moves for them.
bool BoardController::HasToWait() const {
  return IsMoveDue() && !IsInteractable();
}

bool BoardController::CanUseAttackBooster() const {
  return IsMyTurn() && _match->Data().IsTurnStarted && _match->Data().IsAttackTurnStarted;
}

void BoardController::SetTurn() {
  _can_move = _match->HasMoves() && _match->IsMyTurn() && !_match->IsGameOver();
  const auto early = _early_move;
  // Cleared before Do, so that the move can't be played twice. It is played if both tiles still
  // show the items they had when the player chose it.
  SetEarlyMove({});
  if (early && IsInteractable() && ItemsOf(early->Tiles) == early->Items) Do(early->Tiles);
}

/// Whatever ends the player's turn, or comes to lie over the board, ends the waiting, too.
void BoardController::OnUpdate() {
  if (!_early_move) return;
  const Vector2 place = _early_light->Position();
  if (!HasToWait() || TouchArea::At(PixelOf(place)) != _touch_area.Get()) SetEarlyMove({});
}

void BoardController::SetEarlyMove(std::optional<EarlyMove> move) {
  _early_move = move;
  _early_light->SetActive(move.has_value());
  if (!move) return;
  const Vector2 start = _animations->Grid().GetPositionByIndex(move->Tiles.StartTileIndex);
  const Vector2 end = _animations->Grid().GetPositionByIndex(move->Tiles.EndTileIndex);
  // A tap has no way, so the light is a square of 178. A swipe widens it along its own axis alone,
  // whichever direction it goes.
  const Vector2 way = (end - start) * GridBuilder::CanvasUnits;
  constexpr float AroundATile = 178;
  _early_light->SetPosition((start + end) / 2);
  _early_light->SetSize({AroundATile + std::abs(way.x), AroundATile + std::abs(way.y)});
}

std::array<EItemType, 2> BoardController::ItemsOf(const SwipeData& tiles) const {
  const Board& seen = _animations->Model();
  return {seen.GetItemAtIndex(tiles.StartTileIndex), seen.GetItemAtIndex(tiles.EndTileIndex)};
}

// With no booster or a score booster, a tap needs an open turn; with an attack booster, the attack
// part of the turn. Any other booster passes here.
bool BoardController::CanTap() const {
  if (_match->IsSessionSinglePlay()) return true;
  if (_active_booster == EBoosterType::None || BoosterUtils::IsScoreBooster(_active_booster)) {
    return IsInteractable();
  }
  return !BoosterUtils::IsAttackBooster(_active_booster) || CanUseAttackBooster();
}

void BoardController::CheckSwipe(const Touch& touch) {
  const bool is_welcome = _match && (HasToWait() || (_animations->IsReady() && CanTap())) &&
                          Touches::Current().Count() == 1;
  if (!is_welcome) {
    _swipe_controller = {};  // the rest of this touch doesn't count either
    return;
  }
  const int tile = _animations->Grid().GetIndexByPosition(_camera->ToWorld(touch.position));
  std::optional<SwipeData> move;
  if (touch.phase == TouchPhase::Began) {
    SetEarlyMove({});
    _swipe_controller.Begin(touch.position, tile);
    const Ref<Item> touched = tile < 0 ? nullptr : _animations->Registry().GetItemByIndex(tile);
    if (touched) touched->Squash();
  }
  if (touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Ended) {
    move = _swipe_controller.Move(touch.position);
  }
  if (touch.phase == TouchPhase::Ended && _swipe_controller.End(touch.position) && tile >= 0) {
    const bool is_power_up = ItemUtils::HasPowerUp(_animations->Model().GetItemAtIndex(tile));
    // While the player waits, a tap is kept just for a power-up.
    if (is_power_up || !HasToWait()) move = SwipeData{tile, tile};
  }
  if (!move) return;
  HasToWait() ? SetEarlyMove(EarlyMove{*move, ItemsOf(*move)}) : Do(*move);
  // A play makes HasToWait true if moves remain, and the rest of the touch must not make another.
  // After a move that did nothing, the touch goes on.
  if (HasToWait()) _swipe_controller = {};  // each touch makes one move
}

void BoardController::Do(const SwipeData& move) {
  move.StartTileIndex == move.EndTileIndex ? Tap(move.EndTileIndex) : Swipe(move);
}

void BoardController::Swipe(const SwipeData& swipe) {
  if (!IsInteractable() || _active_booster != EBoosterType::None) return;
  if (_match->InTutorial()) {
    // Two allowed tiles mean that the lesson wants a swipe, in either direction; any other count
    // wants a tap. The lesson hears of it, and no play is made.
    if (_allowed_tiles.Count() == 2 && IsAllowed(swipe.StartTileIndex) &&
        IsAllowed(swipe.EndTileIndex)) {
      _allowed_move_done.Call();
    }
    return;
  }
  Play(_moves->GetPlayData(swipe));
}

void BoardController::Tap(int tile) {
  if (_match->InTutorial()) {
    if (_allowed_tiles.Count() != 2 && IsAllowed(tile)) _allowed_move_done.Call();
    return;
  }
  if (!CanTap()) return;
  if (_active_booster != EBoosterType::None)
    return Play(_moves->GetPlayData(_active_booster, tile));
  PlayData& play = _moves->GetPlayData(tile);
  play.HasTap = true;
  Play(play);
}

void BoardController::UseBoosterDirectly(EBoosterType booster) {
  if (_active_booster != EBoosterType::None && !CanTap()) return;
  Play(_moves->GetPlayData(booster, 0));
}

/// Sends a play on to the match. One that does nothing costs no move.
void BoardController::Play(const PlayData& play) {
  if (!play.HasAnyMoves()) return;
  // Cleared before the call, so that a listener that sets the turn at once isn't overruled.
  _can_move = false;
  _played.Call(play);
}

}  // namespace Glintara::Views::Game
