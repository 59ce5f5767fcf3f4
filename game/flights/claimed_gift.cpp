/*
 * Shows one claimed gift and moves it in three steps: a jump to the gathering place, the opening
 * of its box, and the flight to where such things are kept. Show has to come first, because the
 * later steps depend on the type and the booster picture it stores. Each step returns a tween, and
 * the caller decides when it runs.
 */
#include "game/flights/claimed_gift.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/flights/flight_target.h"
#include "game/match3/moves/booster_type.h"
#include "game/shell/models/boosters_model.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoostersModel;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<ClaimedGift> Tag("ClaimedGift");

// What is neither coins nor the streak is looked up as a booster, and each kind other than Attack
// gets the score box.
std::string PictureOf(const Gift& gift) {
  if (gift.Type == EEffectType::Coin) return "icon_coin";
  if (gift.Type == EEffectType::Streak) return "streak_flame";
  const auto kind = BoostersModel::Current().GetBooster(gift.Booster).Type;
  return kind == Data::BoosterClass::Attack ? "box_attack" : "box_score";
}

void ClaimedGift::Show(const Gift& gift) {
  _type = gift.Type;
  _count->SetText(gift.Count);
  Owner().SetPosition(gift.Place);
  Owner().SetSize(gift.Size);
  if (_type == EEffectType::Booster) {
    _booster = BoostersModel::Current().GetBoosterData(gift.Booster).Image;
  }
  _icon->SetPicture(PictureOf(gift));
}

// The way leads over a point halfway across, above the higher end by half the final height. The
// matrix turns those 150 units into world units, and subtracting start.y leaves the bare length.
// From (0, 0) to (4, 2) with a rise of 1.5, the highest point is (2, 3.5).
Tween ClaimedGift::JumpTo(Vector2 place) {
  constexpr Seconds Duration = 0.5s;
  constexpr Vector2 Size{300, 300};
  const Vector2 start = Owner().Position();
  const float rise = (Owner().ToWorld() * Vector2{0, Size.y / 2}).y - start.y;
  const Vector2 highest{(start.x + place.x) / 2, std::max(start.y, place.y) + rise};
  return Sequence()
      .Append(Tween::MoveAlong(Owner(), {start, highest, place}, Duration))
      .Join(Tween::Resize(Owner(), Size, Duration));
}

Tween ClaimedGift::Open() {
  if (_type != EEffectType::Booster) return {};
  Object& box = _icon->Owner();
  return Sequence()
      .Append(Tween::ShakeRotation(box, 10, 0.4s))
      .Call([this] { Burst(); })
      .Append(Tween::Scale(box, 1, 0.3s).SetEase(Ease::OutBack))
      .Wait(0.3s)
      .LinkTo(*this);
}

void ClaimedGift::Burst() {
  _effects->Emit(Owner(), {.picture = "fx_spark",
                           .count = 6,
                           .life = 0.6s,
                           .size = {60, 100},
                           .end_size = 0,
                           .direction = {30, 150},
                           .distance = {160, 300},
                           .fall = 120});
  _icon->SetPicture(_booster);
  _icon->Owner().SetScale(0.6f);
}

Tween ClaimedGift::FlyOff() {
  if (_type == EEffectType::Booster) {
    return Sequence().Append(Tween::Fade(*_count, 0, 0.2s)).At(0s, FlyToBoosters(Owner()));
  }
  // Sent as soon as FlyOff is called, not when the tween gets its turn, so the call itself must
  // wait until the gift is in place.
  SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(_type, Owner().Position());
  return Sequence()
      .Append(Tween::Fade(*_count, 0, 0.2s))
      .Join(Tween::Fade(*_icon, 0, 0.2s))
      .Wait(1.3s);
}

}  // namespace Glintara::Views
