#include "game/session/match_banner.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace std::chrono_literals;

const LayoutTag<MatchBanner> Tag("MatchBanner");

void MatchBanner::Bind(Fields& fields) {
  _group = Owner().Get<CanvasGroup>();
  fields.Child("Banner", _banner);
  fields.Child("Banner/Text", _text);
  fields.Child("RoundsPanel/Rounds", _rounds);
  fields.Child("RoundsPanel", _rounds_panel);
}

Task<> MatchBanner::Show(Look look) {
  _banner->SetPicture(look.Picture);
  _text->SetKey(look.Text);
  _rounds_panel->SetActive(look.ShowsRounds);
  _group->SetAlpha(0);
  Owner().SetActive(true);
  Object& banner = _banner->Owner();
  banner.SetScale(0.8f);
  co_await Sequence()
      .Append(Tween::Fade(*_group, 1, 0.15s))
      .Join(Tween::Scale(banner, 1, 0.3s).SetEase(Ease::OutBack))
      .Wait(look.Duration - 0.5s)
      .Append(Tween::Fade(*_group, 0, 0.2s));
  if (IsAlive()) Owner().SetActive(false);
}

}  // namespace Glintara::Views::Game
