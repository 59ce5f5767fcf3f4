#include "game/session/game_ui_controller.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<GameUIController> Tag("GameUIController");

void GameUIController::Bind(Fields& fields) {
  fields.Child("You", _my_seat);
  fields.Child("Rival", _their_seat);
  fields.Child("Rounds", _rounds);
  fields.Child("Timer", _timer);
}

void GameUIController::Show(const Data::GameManager& match, const Data::BoosterManager& boosters) {
  const Data::GameData& data = match.Data();
  _my_seat->ShowName(data.MyPlayerInfo().Name.value_or(""));
  _their_seat->ShowName(data.TheirPlayerInfo().Name.value_or(""));
  _my_seat->ShowScore(data.MyScore());
  _their_seat->ShowScore(data.TheirScore());
  _my_seat->ShowBoosters(boosters.Mine);
  _their_seat->ShowBoosters(boosters.Theirs);
  _my_seat->ShowMoves(match.IsMyTurn() ? data.RemainingMoves : 0, data.MovesPerTurn);
  _their_seat->ShowMoves(match.IsMyTurn() ? 0 : data.RemainingMoves, data.MovesPerTurn);
  _rounds->Show(match.CurrentRound(), match.TotalRoundCount());
}

void GameUIController::ShowTime(const Data::GameData& match, Seconds left) {
  const Seconds of = match.IsAttackTurnStarted ? match.AttackTurnTime : match.TurnTime;
  _timer->SetTime(match.TurnPosition == match.MyPosition, match.IsAttackTurnStarted,
                  match.IsTurnStarted ? left : of, of);
}

}  // namespace Glintara::Views::Game
