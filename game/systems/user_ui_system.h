#pragma once

#include <cstdint>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/shown_counter.h"

namespace Glintara::Systems {

/// The coins and trophies that all headers show. The `UserUIChangeSignal` tells when one of them
/// has changed.
class UserUISystem {
 public:
  static UserUISystem& Current() { return *Engine::current<UserUISystem>; }

  UserUISystem();

  /// The player has logged in, and the models know it. What the login has brought isn't shown yet.
  void Initialize();

  std::int64_t Coin() const { return _coin.Shown(); }
  std::int64_t Trophy() const { return _trophy.Shown(); }

 private:
  /// The player's coins without those that are held back.
  std::int64_t CoinTarget() const;
  void FollowUser();
  void HoldBack(std::int64_t coins);
  void Land(Config::EEffectType effect);
  void Settle(Config::EEffectType effect);
  /// Null for what no header shows.
  ShownCounter* CounterOf(Config::EEffectType effect);

  ShownCounter _coin;
  ShownCounter _trophy;
  /// Coins that the player has, but that are held back until their own animation shows them.
  std::int64_t _coin_difference = 0;

  Engine::Lifetime _listening;
  Engine::MakeCurrent<UserUISystem> _current{*this};
};

}  // namespace Glintara::Systems
