#pragma once

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/session/player_seat.h"
#include "game/session/rounds_controller.h"
#include "game/session/turn_timer_controller.h"

namespace Glintara::Views::Game {

/// What lies around the board: both players' seats, the rounds, and the time.
class GameUIController final : public Engine::Component {
 public:
  void Show(const Data::GameManager& match, const Data::BoosterManager& boosters);
  /// Shows that it is nobody's turn any more.
  void EndGame();
  void ShowTime(const Data::GameData& match, Engine::Seconds left);

  /// After `delay`, both players sit down at the table.
  Engine::Tween PlayIntro(Engine::Seconds delay);

  PlayerSeat& SeatOf(bool is_mine) const { return is_mine ? *_my_seat : *_their_seat; }

 private:
  Engine::Ref<PlayerSeat> _my_seat = Child("You");
  Engine::Ref<PlayerSeat> _their_seat = Child("Rival");
  Engine::Ref<RoundsController> _rounds = Child("Rounds");
  Engine::Ref<TurnTimerController> _timer = Child("Timer");
};

}  // namespace Glintara::Views::Game
