/*
 * Slides the two halves in from the left and the right until they meet, lights up the place where
 * they touch, and later slides them out again. `Meet` comes first and calls `LightUp` on its way;
 * `Part` expects the halves in the middle.
 */
#include "game/matchmaking/background_view.h"

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::MatchMake {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<BackgroundView> Tag("BackgroundView");

void BackgroundView::Meet() {
  // The halves go outside before they are shown, or they could be seen where the layout has them.
  _yours->SetPosition(Drawing::Outside(*_yours, {-1, 0}));
  _rivals->SetPosition(Drawing::Outside(*_rivals, {1, 0}));
  _halves->SetActive(true);
  Sequence()
      .Append(Tween::MoveAnchored(*_yours, {0, 0}, 0.35s).SetEase(Ease::InCubic))
      .Join(Tween::MoveAnchored(*_rivals, {0, 0}, 0.35s).SetEase(Ease::InCubic))
      .Call([this] { LightUp(); })
      .Append(Tween::Scale(*_badge, 1, 0.3s).SetEase(Ease::OutBack))
      .LinkTo(*this);
}

void BackgroundView::LightUp() {
  _search->SetActive(false);
  _seam->Owner().SetActive(true);
  _badge->SetActive(true);
  // `Meet` brings the badge to a scale of 1 right after this, so it has to start larger.
  _badge->SetScale({1.6f, 1.6f});
  _effects->Emit(*_badge, {.picture = "fx_spark",
                           .count = 12,
                           .life = 1.4s,
                           .fade = 0.4s,
                           .size = {44, 88},
                           .distance = {210, 380}});
  Common::HapticPlayer::PlayHaptic(
      HapticPulse{.amplitude = 0.75f, .frequency = 1, .duration = 0.5s});
}

void BackgroundView::Part() {
  // The seam is gone after 0.125 s and the front after 0.25 s, while the halves need the whole 0.5
  // s.
  Tween::Fade(*_seam, 0, PartingTime / 4);
  Tween::Fade(*_front, 0, PartingTime / 2);
  Tween::Move(*_yours, Drawing::Outside(*_yours, {-1, 0}), PartingTime).SetEase(Ease::InCubic);
  Tween::Move(*_rivals, Drawing::Outside(*_rivals, {1, 0}), PartingTime).SetEase(Ease::InCubic);
}

}  // namespace Glintara::Views::MatchMake
