#pragma once

#include <vector>

#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_data.h"
#include "game/session/booster_meter.h"

namespace Glintara::Views::Game {

/// A player's side of the table: name, score, boosters, and the moves that are left. While a play
/// is shown, it counts what arrives: the match has it already.
class PlayerSeat final : public Engine::Component {
 public:
  void ShowName(const std::string& name) { _name->SetText(name); }
  void ShowTurn(bool is_on_turn) { _turn_light->SetActive(is_on_turn); }
  void ShowBoosters(const Data::PlayerBoosters& boosters, bool are_at_rest);
  /// Shows that a stone for the boosters has just come in.
  void Collect(Core::Match3::EItemType stone);
  const Data::PlayerBoosters& Boosters() const { return _boosters; }
  /// Shows how many of the turn's moves are left. Hides them when `of` is 0.
  void ShowMoves(int left, int of);

  void ShowScore(int score);
  /// Shows that points have just come in.
  void AddToScore(int points);
  Engine::Object& Score() const { return _score->Owner(); }

  const Engine::Object& Moves() const { return *_moves_panel; }

  BoosterMeter& Attack() const { return *_attack; }
  BoosterMeter& ScoreBooster() const { return *_score_booster; }
  BoosterMeter& Defence() const { return *_defence; }
  /// The meter that this stone fills.
  BoosterMeter& MeterOf(Core::Match3::EItemType stone) const;

 private:
  void ShowMeters();

  int _shown_score = 0;
  Data::PlayerBoosters _boosters;
  bool _are_boosters_at_rest = false;

  Engine::Ref<Engine::Object> _turn_light = Child("TurnLight");
  Engine::Ref<Engine::Text> _name = Child("Name");
  Engine::Ref<Engine::Text> _score = Child("Score");
  Engine::Ref<BoosterMeter> _attack = Child("Attack");
  Engine::Ref<BoosterMeter> _score_booster = Child("ScoreBooster");
  Engine::Ref<BoosterMeter> _defence = Child("Defence");
  Engine::Ref<Engine::Object> _moves_panel = Child("MovesPanel");
  std::vector<Engine::Ref<Engine::Image>> _moves = Child("Moves");
};

}  // namespace Glintara::Views::Game
