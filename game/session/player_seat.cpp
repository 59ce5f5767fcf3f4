/*
 * Draws a seat from its own copies of the score and the boosters. `ShowScore` and `ShowBoosters`
 * set these to what the match says; `AddToScore` and `Collect` then count on from there, so a new
 * play has to start from the right state.
 */
#include "game/session/player_seat.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tweens.h"
#include "framework/display/text_utils.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<PlayerSeat> Tag("PlayerSeat");

void PlayerSeat::ShowBoosters(const Data::PlayerBoosters& boosters, bool are_at_rest) {
  _boosters = boosters;
  _are_boosters_at_rest = are_at_rest;
  ShowMeters();
}

void PlayerSeat::Collect(Core::Match3::EItemType stone) {
  _boosters.TryToCollect(stone);
  ShowMeters();
  MeterOf(stone).Flash();
}

void PlayerSeat::ShowMeters() {
  const Data::ChosenBoosters& selected = _boosters.Selected();
  const auto& collected = _boosters.Collected();
  const auto& sizes = _boosters.Sizes();
  _attack->Show(selected.Attack, collected.Attack, sizes.Attack, _are_boosters_at_rest);
  _score_booster->Show(selected.Score, collected.Score, sizes.Score, _are_boosters_at_rest);
  _defence->Show(selected.Defence, collected.Defence, sizes.Defence, _are_boosters_at_rest);
}

BoosterMeter& PlayerSeat::MeterOf(Core::Match3::EItemType stone) const {
  using Core::Match3::MeterCounts;
  // A pointer to a member of `MeterCounts`. Whatever is neither attack nor score ends up at the
  // defence.
  const auto meter = Core::Match3::MeterOf(stone);
  return meter == &MeterCounts::Attack  ? *_attack
         : meter == &MeterCounts::Score ? *_score_booster
                                        : *_defence;
}

void PlayerSeat::ShowMoves(int left, int of) {
  _moves_panel->SetActive(of > 0);
  int move = 0;
  // With three signs, 1 move left of 2 shows one lit, one dark and none in the third place.
  for (const Ref<Image>& sign : _moves) {
    sign->Owner().SetActive(move < of);
    sign->SetPicture(move < left ? "move_on" : "move_off");
    ++move;
  }
}

void PlayerSeat::ShowScore(int score) {
  _shown_score = score;
  _score->SetText(Qtr::Utils::TextUtils::FormatCount(score));
}

void PlayerSeat::AddToScore(int points) {
  ShowScore(_shown_score + points);
  Object& text = _score->Owner();
  // Points can arrive faster than 0.15 s apart. The earlier tween would go on shrinking the text
  // against the new one.
  Tweens::Kill(&text);
  text.SetScale(1.12f);
  Tween::Scale(text, 1, 0.15s);
}

}  // namespace Glintara::Views::Game
