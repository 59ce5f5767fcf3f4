/*
 * Keeps the numbers in the headers apart from the models, so that gains can grow with their
 * animations. News about the player moves the targets; animation signals then take off, land and
 * settle the counter of their effect. The end of the lobby's tasks settles both. Whoever shows the
 * numbers reads them again at each `UserUIChangeSignal`.
 */
#include "game/systems/user_ui_system.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/lobby_signals.h"

namespace Glintara::Systems {

using Config::EEffectType;
using Pennoro::Core::Signals::SignalBus;

namespace {

void TellChange(EEffectType effect) {
  SignalBus::Get<Config::UserUIChangeSignal>().Emit(effect);
}

}  // namespace

UserUISystem::UserUISystem() {
  _listening += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
      [this](const auto&) { FollowUser(); });
  _listening += SignalBus::Get<Config::SetCoinDifferenceSignal>().AddListener(
      [this](std::int64_t coins) { HoldBack(coins); });
  _listening +=
      SignalBus::Get<Config::AnimationStartedSignal>().AddListener([this](EEffectType effect) {
        if (ShownCounter* counter = CounterOf(effect)) counter->TakeOff();
      });
  _listening += SignalBus::Get<Config::AnimationLandedSignal>().AddListener(
      [this](EEffectType effect) { Land(effect); });
  _listening += SignalBus::Get<Config::AnimationCompletedSignal>().AddListener(
      [this](EEffectType effect) { Settle(effect); });
  // Shows gains that had no animation. A counter that something still flies for is left alone.
  _listening += SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener([this] {
    Settle(EEffectType::Trophy);
    Settle(EEffectType::Coin);
  });
}

void UserUISystem::Initialize() {
  const auto& user = Data::UserDataModel::Current();
  const auto& reward = user.Reward();
  const std::int64_t coins_of_login = reward && reward->Reward ? reward->Reward->Amount : 0;
  // Starts below the target by what the login has brought: with 500 coins and a reward of 120 it
  // shows 380. The clamp keeps the start between 0 and the target, even if the reward is larger
  // than both.
  _coin.Start(CoinTarget() - std::clamp<std::int64_t>(coins_of_login, 0, CoinTarget()),
              CoinTarget());
  _trophy.Start(user.Trophy(), user.Trophy());
}

std::int64_t UserUISystem::CoinTarget() const {
  // Not below 0, even if more is held back than the player has.
  return std::max<std::int64_t>(Data::UserDataModel::Current().Coins() - _coin_difference, 0);
}

void UserUISystem::FollowUser() {
  _coin.ChangeTo(CoinTarget());
  _trophy.ChangeTo(Data::UserDataModel::Current().Trophy());
  TellChange(EEffectType::Coin);
  TellChange(EEffectType::Trophy);
}

void UserUISystem::HoldBack(std::int64_t coins) {
  // Replaces the earlier amount and doesn't add to it, so 0 releases everything. The shown number
  // stays as it is until coins land or the counter settles, and so no change is told.
  _coin_difference = coins;
  _coin.SetTarget(CoinTarget());
}

void UserUISystem::Land(EEffectType effect) {
  ShownCounter* counter = CounterOf(effect);
  // Small gains leave some landings without a part: of 3 coins the first of ten brings 0, and then
  // nothing is told.
  if (counter && counter->Land()) TellChange(effect);
}

void UserUISystem::Settle(EEffectType effect) {
  ShownCounter* counter = CounterOf(effect);
  if (!counter) return;
  counter->Settle();
  // Told even when the number is the same as before.
  TellChange(effect);
}

ShownCounter* UserUISystem::CounterOf(EEffectType effect) {
  if (effect == EEffectType::Coin) return &_coin;
  return effect == EEffectType::Trophy ? &_trophy : nullptr;
}

}  // namespace Glintara::Systems
