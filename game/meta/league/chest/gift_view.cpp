/*
 * Shows one gift of the chest, lets it rise to its place, and at the end asks for its flight to
 * the player's stock by a signal. Show comes first, because it keeps the reward that FlyOff later
 * uses to choose between the signal for coins and the one for boosters.
 */
#include "game/meta/league/chest/gift_view.h"

#include <cmath>
#include <numbers>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/display/text_utils.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/sounds/audio_player.h"

namespace Glintara::Views::League {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoostersModel;
using Data::ERewardType;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<GiftView> Tag("GiftView");

void GiftView::Show(const Data::RewardData& reward) {
  _reward = reward;
  if (reward.Type == ERewardType::Coin) {
    _icon->SetPicture("icon_coin");
    _amount->SetText(Qtr::Utils::TextUtils::FormatCount(reward.Amount));
  } else {
    _icon->SetPicture(BoostersModel::Current().GetBoosterData(reward.BoosterType).Image);
    _amount->SetText(Qorvel::Core::Format("×{0}", reward.Amount));
  }
}

Tween GiftView::Rise(Vector2 from, Vector2 place) {
  constexpr Seconds Flight = 0.3s;
  constexpr float Large = 1.3f;
  Owner().SetPosition(from);
  Owner().SetScale(0.2f);
  // `from` is in the world but `place` is within the parent, so the start is read back as a local
  // position after it has been set.
  const Vector2 way = place - Owner().LocalPosition();
  // In degrees, counted from the x axis: a way of {100, 100} turns the trail by 45.
  _way->SetRotation(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>);
  _trail->SetAlpha(1);
  _glow->SetAlpha(0);
  _amount->Owner().SetScale(0);
  // Takes 1.3 s: a flight of 0.3 s, 0.25 s for the number to pop up, 0.45 s to look at the
  // enlarged gift, and 0.3 s to shrink to its normal size.
  return Sequence()
      .Append(Tween::MoveLocal(Owner(), place, Flight).SetEase(Ease::OutCubic))
      .Join(Tween::Scale(Owner(), Large, Flight).SetEase(Ease::OutCubic))
      .Join(Tween::Fade(*_trail, 0, Flight).SetEase(Ease::InQuad))
      .Call([] { Systems::Audio::AudioPlayer::PlaySfx(Systems::Audio::SoundType::BoosterReady); })
      .Append(Tween::Scale(_amount->Owner(), 1, 0.25s).SetEase(Ease::OutBack))
      .Join(Tween::Fade(*_glow, 1, 0.25s))
      .Wait(0.45s)
      .Append(Tween::Scale(Owner(), 1, 0.3s).SetEase(Ease::InOutCubic))
      .LinkTo(*this);
}

void GiftView::FlyOff() const {
  const Vector2 from = _icon->Owner().Position();
  if (_reward.Type == ERewardType::Coin) {
    SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(EEffectType::Coin, from);
  } else {
    SignalBus::Get<Config::PlayBoosterAnimationSignal>().Emit(
        BoostersModel::Current().GetBoosterData(_reward.BoosterType).Image, from);
  }
}

}  // namespace Glintara::Views::League
