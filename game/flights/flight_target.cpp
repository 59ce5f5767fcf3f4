/*
 * Lets coins, trophies, boosters and the like fly to their place on the screen. Each target that
 * is shown enters itself in a shared list and listens for the signals, but just the newest of a
 * kind answers, so one signal causes one flight. Currencies are counted while in the air, and
 * signals tell when they start, land and are all there. Boosters are not counted: they come as a
 * picture with a signal or, through FlyToBoosters, as an object that moves itself.
 */
#include "game/flights/flight_target.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ranges>
#include <utility>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/screens/popup_system.h"
#include "game/shell/sounds/audio_player.h"
#include "game/shell/sounds/haptic_player.h"
#include "game/systems/shown_counter.h"

namespace Glintara::Views {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using Systems::ShownCounter;

const LayoutTag<FlightTarget> Tag("FlightTarget");

namespace {

/// Those that are shown, the newest last.
std::vector<const FlightTarget*> targets;

// The type is the index, so the pictures must stand in the order of the enum. A type past the
// fourth makes at() throw; boosters bring their own picture and don't come here.
std::string_view PictureOf(EEffectType type) {
  constexpr std::array<std::string_view, 4> Pictures{"fly_coin", "fly_trophy", "icon_battery",
                                                     "icon_streak"};
  return Pictures.at(static_cast<std::size_t>(type));
}

}  // namespace

void FlightTarget::Bind(Fields& fields) {
  fields.Value("of", _of,
               {{"Coin", EEffectType::Coin},
                {"Trophy", EEffectType::Trophy},
                {"Battery", EEffectType::Battery},
                {"Streak", EEffectType::Streak},
                {"Booster", EEffectType::Booster}});
  _flights = Owner().Get<Particles>();
}

void FlightTarget::OnEnable() {
  targets.push_back(this);
  UntilDisabled() += SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [this](EEffectType type, Vector2 from) {
        if (NewestOf(type) == this) Collect(from);
      });
  UntilDisabled() += SignalBus::Get<Config::PlayBoosterAnimationSignal>().AddListener(
      [this](const std::string& picture, Vector2 from) {
        if (NewestOf(EEffectType::Booster) == this) Fly(picture, from);
      });
}

// Flights lie above popups when none is open or when the open one is where they began. If another
// popup opens in the meantime, they go below it. This is decided anew at each update, as popups
// come and go during a flight.
void FlightTarget::OnUpdate() {
  constexpr int BelowPopups = 99;
  constexpr int AbovePopups = 200;
  const PopupSystem* popups = current<PopupSystem>;
  const auto open = popups ? popups->CurrentPopup() : nullptr;
  const bool is_above = popups && (!open || open == _origin);
  _flights->SetSorting(Sorting{SortingLayer::UI, is_above ? AbovePopups : BelowPopups});
}

// Leaves the list first, then lands what is still in the air, so that listeners get a landing for
// each thing that was announced, and the completion too.
void FlightTarget::OnDisable() {
  std::erase(targets, this);
  while (_in_the_air > 0) Land();
}

// Searches from the back, where the newest are. Null when no target of this kind is shown.
const FlightTarget* FlightTarget::NewestOf(EEffectType type) {
  const auto newest = std::ranges::find(targets | std::views::reverse, type, &FlightTarget::_of);
  return newest == targets.rend() ? nullptr : *newest;
}

void FlightTarget::Collect(Vector2 from) {
  if (_of == EEffectType::Coin) {
    Systems::Audio::AudioPlayer::PlaySfx(Systems::Audio::SoundType::CoinEarn);
  }
  // Must match the count that Fly sends off, as each landing takes one away. If a second flight
  // starts before the first has landed, the number goes on from there, and completion is told
  // once, after both.
  _in_the_air += ShownCounter::EmissionCount;
  SignalBus::Get<Config::AnimationStartedSignal>().Emit(_of);
  Fly(PictureOf(_of), from, [this] {
    Common::HapticPlayer::PlayHaptic(HapticPreset::RigidImpact);
    Land();
  });
}

void FlightTarget::Land() {
  --_in_the_air;
  SignalBus::Get<Config::AnimationLandedSignal>().Emit(_of);
  if (_in_the_air == 0) SignalBus::Get<Config::AnimationCompletedSignal>().Emit(_of);
}

void FlightTarget::Fly(std::string_view picture, Vector2 from, std::function<void()> on_landing) {
  // Coins and the like fly to the nearer corner first, to leave the middle of the screen free.
  const Object& screen = Owner().GetInParents<Canvas>()->Owner();
  const Affine to_screen = screen.ToWorld().Inverse();
  const Vector2 end = to_screen * Owner().Position();
  // The corner is on the target's side, at 43 percent of the screen's width from the middle and 90
  // percent of the target's height. On a screen 1000 wide, a target at (-300, 800) gives (-430,
  // 720).
  const Vector2 corner{std::copysign(0.43f * screen.Size().x, end.x), 0.9f * end.y};
  const Vector2 way = corner - to_screen * from;
  // In degrees: a way of (-400, 400) gives 135.
  const float direction = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
  if (const PopupSystem* popups = current<PopupSystem>) {
    // A lingering popup goes before the current one. OnUpdate compares this with the open popup.
    _origin = popups->LingeringPopup() ? popups->LingeringPopup() : popups->CurrentPopup();
  }
  _flights->Fly(
      from, Owner(),
      {.picture = picture,
       .count = ShownCounter::EmissionCount,
       .over = 0.5s,
       .life = 1.35s,
       .size = 56,
       .end_size = 40,
       .area = {70, 70},
       .direction = direction,
       .distance = way.Length(),
       .pace = Ease::OutQuad,
       .detour = {0.38f * way.x, 0},
       .flips = _of == EEffectType::Coin ? 2.0f : 0.0f,
       .approach = Ease::InCubic,
       .trail = {.picture = "fx_trail", .length = 120, .color = Color::FromHex(0xFFD76A, 0.6f)}},
      std::move(on_landing));
}

// Swings out sideways past the target before it turns in: from (0, 0) to (4, 8), the middle point
// is (6, 2). It grows to 1.5 in the first half, shrinks to 0.2 in the second, and vanishes on
// arrival. Without a target on the screen it shrinks away where it is.
Tween FlyToBoosters(Object& thing) {
  const FlightTarget* boosters = FlightTarget::NewestOf(EEffectType::Booster);
  if (!boosters) return Tween::Scale(thing, 0, 0.25s);
  constexpr Seconds Duration = 0.5s;
  const Vector2 start = thing.Position();
  const Vector2 end = boosters->Owner().Position();
  const Vector2 way = end - start;
  const Vector2 beyond = start + Vector2{1.5f * way.x, 0.25f * way.y};
  return Sequence()
      .Append(Tween::MoveAlong(thing, {start, beyond, end}, Duration).SetEase(Ease::InOutSine))
      .At(0s, Tween::Scale(thing, 1.5f, Duration / 2))
      .At(Duration / 2, Tween::Scale(thing, 0.2f, Duration / 2))
      .Call([&thing] {
        Common::HapticPlayer::PlayHaptic(HapticPreset::RigidImpact);
        thing.SetScale(0);
      })
      .LinkTo(thing);
}

}  // namespace Glintara::Views
