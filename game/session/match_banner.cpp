/*
 * Fades a banner in over the board, lets it stand and fades it out again. Show sets up the look
 * and runs one sequence, which calls MarkRound on the way to light up the current round. Its task
 * ends when the banner is hidden.
 */
#include "game/session/match_banner.h"

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<MatchBanner> Tag("MatchBanner");

Task<> MatchBanner::Show(Look look) {
  _banner->SetPicture(look.Picture);
  _text->SetKey(look.Text);
  _rounds_panel->SetActive(look.ShowsRounds);
  auto& group = *Owner().Get<CanvasGroup>();
  // Made transparent before it becomes active, so the banner doesn't flash up at full strength.
  group.SetAlpha(0);
  group.SetTouchable(true);
  Owner().SetActive(true);
  Object& banner = _banner->Owner();
  banner.SetScale(0.8f);
  // The 0.5 s taken off the wait are 0.3 s of growing and 0.2 s of fading out. A Duration of 1.5 s
  // gives 0.3 + 1.0 + 0.2, so it must not be below 0.5 s.
  co_await Sequence()
      .Append(Tween::Fade(group, 1, 0.15s))
      .Join(Tween::Scale(banner, 1, 0.3s).SetEase(Ease::OutBack))
      .At(0.15s, [this] { MarkRound(); })
      .Wait(look.Duration - 0.5s)
      .Call([&group] { group.SetTouchable(false); })  // the board can be seen again
      .Append(Tween::Fade(group, 0, 0.2s))
      .LinkTo(*this);
  Owner().SetActive(false);
}

/// The sign of the new round shines for as long as its banner stays.
void MatchBanner::MarkRound() {
  // Without the rounds there is no sign to shine.
  if (!_rounds_panel->IsActive()) return;
  const Object& round = _rounds->Current();
  _mark->Emit(round, {.picture = "fx_ring",
                      .color = Color::FromHex(0xFFC95A),
                      .count = 2,
                      .over = 0.9s,
                      .life = 0.6s,
                      .fade = 0.4s,
                      .size = 70,
                      .end_size = 210});
  _mark->Emit(round, {.picture = "fx_spark",
                      .count = 10,
                      .over = 0.7s,
                      .life = 0.5s,
                      .fade = 0.3s,
                      .size = {20, 44},
                      .distance = {50, 110}});
}

}  // namespace Glintara::Views::Game
