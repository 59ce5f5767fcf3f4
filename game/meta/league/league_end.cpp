/*
 * Shows the result of a finished league: the final table if the player took part, and badges that
 * move with the change of league. SetData sets _old and _new, from which ShowChange picks the
 * pictures and OnStart the animation, so it has to come first. The button only sets _is_read;
 * Continued waits for that flag or for the end of the popup, and tells its caller which it was.
 */
#include "game/meta/league/league_end.h"

#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "game/meta/league/league_look.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/sounds/audio_player.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;
using Systems::Audio::SoundType;

const LayoutTag<LeagueEnd> Tag("LeagueEnd");

void LeagueEnd::SetData(const Data::LeagueRewardClaimResponse& end) {
  const bool has_played = !end.Leaderboard.empty();
  _new = end.NewLeague;
  // Without a table the old league is set to the new one, so ShowChange treats it as staying and
  // OnStart starts no animation.
  _old = has_played ? end.PreviousLeague : _new;
  if (has_played) {
    _table->Show({end.Leaderboard, end.NewLeague, end.Promotion, end.Demotion,
                  Data::UserDataModel::Current().UserId()});
  } else {
    constexpr float HeightWithoutTable = 750;
    _panel->SetSize({_panel->Size().x, HeightWithoutTable});
  }
  _table->Owner().SetActive(has_played);
  _message->Owner().SetActive(has_played);
  _missed->SetActive(!has_played);
  ShowChange();
}

void LeagueEnd::ShowChange() {
  const bool stays = _old == _new;
  const bool rises = _old < _new;
  _message->SetKey(stays ? "League/stayed" : rises ? "League/moved_up" : "League/moved_down");
  _plaque->SetPicture(LookOf(_new).Plaque);
  _badge->SetPicture(LookOf(_new).Badge);
  // _lower holds the lower of the two leagues whichever way the player goes: from 1 to 2 it shows
  // the old badge, from 2 to 1 the new one.
  _lower->SetPicture(LookOf(rises ? _old : _new).Badge);
  _higher->SetPicture(LookOf(rises ? _new : _old).Badge);
  _way->SetPicture(rises ? "zone_up" : "zone_down");
  _badge->Owner().SetActive(stays);
  for (const auto& moving : {_lower, _higher, _way}) moving->Owner().SetActive(!stays);
}

void LeagueEnd::OnEnable() {
  UntilDisabled() += _continue->OnClick([this] { _is_read = true; });
}

// Holds its own Ref, as the popup may disappear during the wait, and tests it before each use. A
// popup that is closing after the tap still counts as read.
Task<bool> LeagueEnd::Continued(Ref<const LeagueEnd> popup) {
  co_await Until([=] { return !popup || popup->_is_read || popup->IsClosing(); });
  co_return popup && popup->_is_read;
}

void LeagueEnd::OnStart() {
  if (_old < _new) Rise();
  if (_old > _new) Fall();
}

void LeagueEnd::Rise() {
  Object& badge = _higher->Owner();
  // Has to be read before the badge is moved, as this is where the animation ends.
  const Vector2 place = badge.AnchoredPosition();
  badge.SetAnchoredPosition(_lower->Owner().AnchoredPosition());
  badge.SetScale(0.6f);
  _way->Owner().SetScale(0);
  // Move and scale start together at 0.6 s. The scale ends last, at 1.2 s; then come the sound and
  // the particles, while _way grows until 1.5 s. The callback uses this and badge by reference, so
  // the sequence is linked to the popup.
  Sequence()
      .Wait(0.6s)
      .Append(Tween::MoveAnchored(badge, place, 0.5s).SetEase(Ease::OutCubic))
      .Join(Tween::Scale(badge, 1, 0.6s).SetEase(Ease::OutBack))
      .Call([this, &badge] {
        Systems::Audio::AudioPlayer::PlaySfx(SoundType::BoosterReady);
        _effects->Emit(badge, {.picture = "fx_glint",
                               .life = 0.5s,
                               .fade = 0.3s,
                               .size = 80,
                               .end_size = 460,
                               .turn = 45});
        _effects->Emit(badge, {.picture = "fx_spark",
                               .color = LookOf(_new).Sparks,
                               .count = 16,
                               .life = 0.9s,
                               .fade = 0.3s,
                               .size = {40, 90},
                               .end_size = 0,
                               .distance = {180, 340},
                               .fall = 60});
      })
      .Append(Tween::Scale(_way->Owner(), 1, 0.3s).SetEase(Ease::OutBack))
      .LinkTo(*this);
}

void LeagueEnd::Fall() {
  constexpr auto Faded = Color::FromHex(0x8C7FC8);
  Object& badge = _higher->Owner();
  const float depth = badge.AnchoredPosition().y - 70;
  _lower->SetAlpha(0);
  _way->Owner().SetScale(0);
  // _higher carries the old badge here. It sinks, shrinks and is tinted until 1.3 s, then _way
  // grows until 1.55 s, and the new badge in _lower fades in until 1.95 s.
  Sequence()
      .Wait(0.6s)
      .Append(Tween::MoveAnchoredY(badge, depth, 0.7s).SetEase(Ease::InOutSine))
      .Join(Tween::Scale(badge, 0.85f, 0.7s).SetEase(Ease::InOutSine))
      .Join(Tween::Tint(*_higher, Faded, 0.7s))
      .Append(Tween::Scale(_way->Owner(), 1, 0.25s))
      .Append(Tween::Fade(*_lower, 1, 0.4s))
      .LinkTo(*this);
}

}  // namespace Glintara::Views::League
