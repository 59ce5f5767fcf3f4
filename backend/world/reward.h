#pragma once

#include <optional>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Servers {

/// What a player is given at once, as the client reads it.
struct Reward {
  struct BoosterCount {
    Core::Match3::EBoosterType Booster{};
    int Count = 0;

    static void Members(auto& r, auto&& member) {
      member("i", r.Booster);
      member("c", r.Count);
    }
  };

  std::vector<BoosterCount> Boosters;
  int Coins = 0;
  /// Half an hour more of doubled rewards.
  bool HasStreak = false;
  /// How splendid the chest of a league is, from 0 to 4.
  std::optional<int> Chest;

  /// Puts the contents of another chest into this one, which then looks like the other.
  void Add(const Reward& chest);

  static void Members(auto& r, auto&& member) {
    member("g", r.Boosters);
    member("a", r.Coins);
    member("x", r.HasStreak);
    member("c", r.Chest);
  }
};

/// A part of a reward, as players see it before they get it. Of boosters, only the class is shown.
struct RewardItem {
  enum class Type { Coins, Booster, Streak };

  Type Kind{};
  Core::Match3::BoosterClass Class{};
  int Count = 0;
  int Coins = 0;

  static void Members(auto& r, auto&& member) {
    member("b", r.Kind);
    member("t", r.Class);
    member("c", r.Count);
    member("a", r.Coins);
  }
};

std::vector<RewardItem> ItemsOf(const Reward& reward);

}  // namespace Glintara::Servers
