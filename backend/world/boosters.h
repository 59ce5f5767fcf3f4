#pragma once

#include <algorithm>
#include <array>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

/// What the servers know of a kind of booster beyond its facts.
struct Booster {
  Core::Match3::EBoosterType Type;
  /// In coins.
  int Price;
  /// How many stones fill its meter.
  int Stones;
  /// Every player has it, and never runs out of it.
  bool IsFree;
  /// The number of the episode that unlocks it.
  int Episode;

  Core::Match3::BoosterClass Class() const { return *Core::Match3::FactsOf(Type).Class; }
};

/// In the order in which players see them.
inline constexpr std::array Boosters = [] {
  using enum Core::Match3::EBoosterType;
  return std::to_array<Booster>({
      {Shield, 0, 4, true, 0},
      {Ice, 0, 3, true, 0},
      {Ivy, 40, 4, false, 1},
      {Mine, 60, 5, false, 2},
      {Hammer, 0, 3, true, 0},
      {Lightning, 30, 4, false, 0},
      {LineBomb, 30, 4, false, 1},
      {Meteor, 50, 5, false, 1},
      {SlingShot, 60, 6, false, 2},
      {Triceratops, 80, 6, false, 2},
  });
}();

/// How many boosters are in a pack.
inline constexpr int PackSize = 5;
/// A pack costs as much as so many single ones.
inline constexpr double PackPrice = 4.5;

/// None for a kind that nobody can own.
constexpr const Booster* FindBooster(Core::Match3::EBoosterType type) {
  for (const Booster& booster : Boosters) {
    if (booster.Type == type) return &booster;
  }
  return nullptr;
}

static_assert(std::ranges::all_of(Core::Match3::AllBoosters,
                                  [](const Core::Match3::BoosterFacts& booster) {
                                    return booster.IsBuilt() ==
                                           (FindBooster(booster.Type) != nullptr);
                                  }),
              "The servers sell other boosters than there are");

}  // namespace Glintara::Servers
