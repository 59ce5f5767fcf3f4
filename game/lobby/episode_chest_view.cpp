/*
 * Plays the scene in which a chest drops in, opens, and hands over coins, an attack booster and a
 * score booster. `Show` fills in the rewards, waits for `DropIn` and `Open` in turn, sends
 * everything off to the player's counters, and fades the view out. `DropIn` has to come first,
 * because it closes the chest and shrinks the rewards to nothing, from where `Open` lets them
 * grow.
 */
#include "game/lobby/episode_chest_view.h"

#include <cstddef>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"
#include "framework/display/text_utils.h"
#include "game/flights/flight_target.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoostersModel;
using Network::Socket::Response::EpisodeIncreasedResponse;
using Pennoro::Core::Signals::SignalBus;

const LayoutTag<EpisodeChestView> Tag("EpisodeChestView");

void EpisodeChestView::Bind(Fields&) {
  _group = Owner().Get<CanvasGroup>();
}

Task<> EpisodeChestView::Show(EpisodeIncreasedResponse unlocked) {
  const std::string coins = Qtr::Utils::TextUtils::FormatCount(unlocked.CoinsWon);
  const auto& boosters = BoostersModel::Current();
  _attack_booster->SetPicture(boosters.GetBoosterData(unlocked.AttackBoosterWon).Image);
  _score_booster->SetPicture(boosters.GetBoosterData(unlocked.ScoreBoosterWon).Image);
  _coin_count->SetText(coins);

  Owner().SetActive(true);
  co_await DropIn();
  _speech->Say(Qorvel::Core::Format(Texts::Current().Get("Lobby/chest_open"), coins));
  co_await Open();

  // The position is passed on now, while the coins still lie in their place. Their flight runs on
  // its own beside the sequence below, which only shrinks the pile that stays behind.
  SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(EEffectType::Coin, _coins->Position());
  co_await Sequence()
      .Append(Tween::Scale(*_coins, 0, 0.5s).SetEase(Ease::InSine))
      .At(0s, FlyToBoosters(_attack_booster->Owner()))
      .At(0.2s, FlyToBoosters(_score_booster->Owner()))
      .Call([this] { _group->SetTouchable(false); })
      .Append(Tween::Fade(*_group, 0, 0.4s))
      .LinkTo(*this);
  Owner().SetActive(false);
}

/// It lands wide, and shakes three times.
Tween EpisodeChestView::DropIn() {
  Object& chest = _chest->Owner();
  // Read before the chest is moved off the screen, so that the fall ends at the height given by
  // the layout.
  const float rest = chest.AnchoredPosition().y;
  _chest->SetPicture("chest_closed");
  _group->SetAlpha(0);
  // `Show` turns touches off at its end, so they have to be turned on again for the next chest.
  _group->SetTouchable(true);
  chest.SetPosition(Drawing::Outside(chest, {0, 1}));
  _light->SetScale(0);
  for (Object* reward : Rewards()) reward->SetScale(0);
  return Sequence()
      .Append(Tween::Fade(*_group, 1, 0.25s))
      .Append(Tween::MoveAnchoredY(chest, rest, 0.4s).SetEase(Ease::InQuad))
      .Append(Tween::PunchScale(chest, {0.08f, -0.08f}, 0.4s))
      .Append(Tween::PunchRotation(chest, 6, 0.35s))
      .Append(Tween::PunchRotation(chest, -6, 0.35s))
      .Append(Tween::PunchRotation(chest, 8, 0.35s));
}

/// The rewards rise out of it, tremble, and can be looked at for a while.
Tween EpisodeChestView::Open() {
  Common::HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
  _chest->SetPicture("chest_open");
  _effects->Emit(_chest->Owner(), {.picture = "fx_spark",
                                   .count = 24,
                                   .over = 0.6s,
                                   .life = 1.2s,
                                   .fade = 0.4s,
                                   .size = {40, 96},
                                   .end_size = 0,
                                   .direction = {20, 160},
                                   .distance = {300, 760},
                                   .fall = 160});
  Sequence opening;
  opening.Append(Tween::PunchScale(_chest->Owner(), {-0.05f, 0.1f}, 0.4s))
      .Join(Tween::Scale(*_light, 1, 0.5s).SetEase(Ease::OutCubic));
  // Belongs to the order of `Rewards`: the attack booster grows at once, the score booster after
  // 0.2 s and the coins after 0.3 s.
  constexpr std::array<Seconds, 3> Delays{0s, 0.2s, 0.3s};
  for (std::size_t i = 0; i < Delays.size(); ++i) {
    Object& reward = *Rewards()[i];
    // The rewards are invisible but still in their places, so the goal is read before they are put
    // into the chest. The move then brings them back to it, and the next chest finds the same
    // layout.
    const Vector2 place = reward.Position();
    reward.SetPosition(_chest->Owner().Position());
    // All start moving together, and only the growth is staggered. The coins, for example, move
    // until 0.5 s, grow from 0.3 s to 0.8 s, sparkle at 0.6 s and tremble from 0.8 s to 1.8 s.
    opening.At(0s, Tween::Move(reward, place, 0.5s).SetEase(Ease::OutBack))
        .At(Delays[i], Tween::Scale(reward, 1, 0.5s).SetEase(Ease::OutBack))
        .At(Delays[i] + 0.5s, Tween::ShakePosition(reward, 14, 1s, {.swings_per_second = 3}))
        .At(Delays[i] + 0.3s, [this, &reward] { Sparkle(reward); });
  }
  return opening.Wait(2.4s).LinkTo(*this);
}

void EpisodeChestView::Sparkle(const Object& reward) {
  _effects->Emit(reward, {.picture = "fx_spark",
                          .count = 8,
                          .over = 0.8s,
                          .life = 0.7s,
                          .fade = 0.3s,
                          .size = {30, 60},
                          .end_size = 0,
                          .distance = {90, 190},
                          .fall = 60});
}

// `Open` pairs these with its delays by index, so a change of order or number has to be made there
// as well.
std::array<Object*, 3> EpisodeChestView::Rewards() const {
  return {&_attack_booster->Owner(), &_score_booster->Owner(), _coins.Get()};
}

}  // namespace Glintara::Views::Lobby
