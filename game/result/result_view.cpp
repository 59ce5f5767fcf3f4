/*
 * Plays the end of a match in two parts. Enter fills in names and scores, lets both players slide
 * in from their own sides and hides the light and the crown; Crown then brings these in and, where
 * the layout has it, the confetti. Enter has to come first. Resting places are read from the
 * layout just before an object is moved out of view, so the layout alone decides where things end
 * up.
 */
#include "game/result/result_view.h"

#include <cmath>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/display/text_utils.h"
#include "game/systems/challenge_system.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;
namespace TextUtils = Qtr::Utils::TextUtils;

const LayoutTag<ResultView> Tag("ResultView");

void ResultView::Bind(Fields& fields) {
  fields.OptionalChild("Confetti", _confetti);
}

void ResultView::Enter(const Data::GameManager& match) {
  Owner().SetActive(true);
  const Data::GameData& data = match.Data();
  // The player takes the winner's or the loser's place by the outcome, and the rival gets the
  // other one.
  const bool has_won = match.HasWon();
  (has_won ? _winner : _loser).Enter(data.MyPlayerInfo().Name.value_or(""), data.MyScore());
  (has_won ? _loser : _winner)
      .Enter(Systems::ChallengeSystem::Current().RivalName(), data.TheirScore());
  // After a win or a close loss, the banner keeps the words it already has.
  if (!has_won && !match.WasClose()) _words->SetKey("Lobby/game_end_beaten");
  _light->SetAlpha(0);
  _crown->SetActive(false);
  _banner->SetScale(0.7f);
  Tween::Scale(*_banner, 1, 0.35s).SetEase(Ease::OutBack);
}

void ResultView::Player::Enter(const std::string& who, int points) {
  name->SetText(who);
  score->SetText(TextUtils::FormatCount(points));
  // Has to be read before the object is moved, as it is both the goal and the choice of side: a
  // place at -300 gives -1 and an entrance from the left, one at 300 gives 1 and the right.
  const float place = object->AnchoredPosition().x;
  object->SetPosition(Drawing::Outside(*object, {std::copysign(1.0f, place), 0}));
  Tween::MoveAnchoredX(*object, place, 0.6s).SetEase(Ease::OutBack);
}

void ResultView::Crown() {
  Tween::Fade(*_light, 1, 0.4s);
  const float head = _crown->AnchoredPosition().y;
  // Moved while still inactive, so the crown doesn't flash up at its resting place.
  _crown->SetPosition(Drawing::Outside(*_crown, {0, 1}));
  _crown->SetActive(true);
  // The crown waits 0.2 s, drops for 0.25 s, is squashed wide and flat for 0.06 s on landing, and
  // springs back in 0.14 s: 0.65 s in all, while the light fades in beside it.
  Sequence()
      .Wait(0.2s)
      .Append(Tween::MoveAnchoredY(*_crown, head, 0.25s).SetEase(Ease::InQuad))
      .Append(Tween::Scale(*_crown, {1.08f, 0.92f}, 0.06s))
      .Append(Tween::Scale(*_crown, 1, 0.14s).SetEase(Ease::OutBack))
      .LinkTo(*this);
  if (_confetti) RainConfetti();
}

void ResultView::RainConfetti() {
  const Object& cloud = _confetti->Owner();
  // Each picture needs its own call. The settings are shared, so the four kinds mix evenly over
  // the full width of the cloud.
  for (const char* picture :
       {"fx_confetti_gold", "fx_confetti_rose", "fx_confetti_you", "fx_confetti_rival"}) {
    _confetti->Emit(Drawing::Outside(cloud, {0, 1}), {.picture = picture,
                                                      .count = 10,
                                                      .over = 2s,
                                                      .life = 3.2s,
                                                      .fade = 0.5s,
                                                      .size = {32, 52},
                                                      .area = {cloud.Size().x, 60},
                                                      .direction = 270,
                                                      .distance = {1300, 1900},
                                                      .pace = Ease::Linear,
                                                      .sway = 70,
                                                      .angle = {0, 360},
                                                      .turn = {-400, 400},
                                                      .flips = 3});
  }
}

}  // namespace Glintara::Views::Game
