/*
 * Puts the match data on the seats, the rounds sign and the timer around the board. Show brings
 * everything but the time up to date from the match and hands over to EndGame once the game is
 * over. ShowTime sets only the timer, and PlayIntro moves both seats in from outside their places.
 */
#include "game/session/game_ui_controller.h"

#include "engine/stage/objects/layout_tag.h"
#include "game/systems/challenge_system.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<GameUIController> Tag("GameUIController");

void GameUIController::Show(const Data::GameManager& match, const Data::BoosterManager& boosters) {
  const Data::GameData& data = match.Data();
  _my_seat->ShowName(data.MyPlayerInfo().Name.value_or(""));
  _their_seat->ShowName(Systems::ChallengeSystem::Current().RivalName());
  _my_seat->ShowScore(data.MyScore());
  _their_seat->ShowScore(data.TheirScore());
  _my_seat->ShowBoosters(boosters.Mine, match.InTutorial());
  _their_seat->ShowBoosters(boosters.Theirs, match.InTutorial());
  // Names, final scores and boosters are already set here. The rounds keep what they showed last.
  if (match.IsGameOver()) return EndGame();
  PlayerSeat& on_turn = SeatOf(match.IsMyTurn());
  on_turn.ShowTurn(true);
  // An attack turn has no count of moves, so its total is 0.
  on_turn.ShowMoves(data.RemainingMoves, data.IsAttackTurnStarted ? 0 : data.MovesPerTurn);
  PlayerSeat& other = SeatOf(!match.IsMyTurn());
  other.ShowTurn(false);
  other.ShowMoves(0, 0);
  _rounds->Owner().SetActive(!match.IsScripted());
  _rounds->Show(match.CurrentRound(), match.TotalRoundCount());
}

void GameUIController::EndGame() {
  for (const Ref<PlayerSeat>& seat : {_my_seat, _their_seat}) {
    seat->ShowTurn(false);
    seat->ShowMoves(0, 0);
  }
  _timer->Owner().SetActive(false);
}

Tween GameUIController::PlayIntro(Seconds delay) {
  Object& mine = _my_seat->Owner();
  Object& theirs = _their_seat->Owner();
  const float way = mine.Size().y;  // half of the screen
  // Both places must be read before the seats are shifted, as the tweens end there.
  const float my_place = mine.AnchoredPosition().y;
  const float their_place = theirs.AnchoredPosition().y;
  // Shifted at once and not in the sequence, so the seats don't stand in place during the delay.
  mine.SetAnchoredPosition({mine.AnchoredPosition().x, my_place - way});
  theirs.SetAnchoredPosition({theirs.AnchoredPosition().x, their_place + way});
  _rounds->Enter(delay + 0.3s);
  return Sequence()
      .Wait(delay)
      .Append(Tween::MoveAnchoredY(theirs, their_place, 0.5s).SetEase(Ease::OutCubic))
      .Join(Tween::MoveAnchoredY(mine, my_place, 0.5s).SetEase(Ease::OutCubic));
}

void GameUIController::ShowTime(const Data::GameData& match, Seconds left) {
  // Until the turn has started, `left` is ignored: with a TurnTime of 30 s, the timer shows 30 of
  // 30.
  const Seconds of = match.IsAttackTurnStarted ? match.AttackTurnTime : match.TurnTime;
  _timer->SetTime(match.TurnPosition == match.MyPosition, match.IsAttackTurnStarted,
                  match.IsTurnStarted ? left : of, of);
}

}  // namespace Glintara::Views::Game
