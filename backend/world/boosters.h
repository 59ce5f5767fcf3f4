#pragma once

#include <array>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

/// What the servers know of a kind of booster. Other kinds do nothing in a duel: nobody owns them.
struct Booster {
  Core::Match3::EBoosterType Type;
  /// In coins.
  int Price;
  /// How many stones fill its meter.
  int Stones;
  /// Everybody has it without end.
  bool IsFree;
  /// Unlocks it.
  int Episode;

  int Id() const { return static_cast<int>(Type); }
  /// As clients count them: 0 attack, 1 score, 2 defence.
  int ClassNumber() const {
    using namespace Core::Match3::BoosterUtils;
    return IsAttackBooster(Type) ? 0 : IsScoreBooster(Type) ? 1 : 2;
  }
};

/// In the order in which players see them.
inline constexpr std::array Boosters = [] {
  using enum Core::Match3::EBoosterType;
  return std::array<Booster, 10>{{{Shield, 0, 4, true, 0},
                                  {Ice, 0, 3, true, 0},
                                  {Ivy, 40, 4, false, 1},
                                  {Mine, 60, 5, false, 2},
                                  {Hammer, 0, 3, true, 0},
                                  {Lightning, 30, 4, false, 0},
                                  {LineBomb, 30, 4, false, 1},
                                  {Meteor, 50, 5, false, 1},
                                  {SlingShot, 60, 6, false, 2},
                                  {Triceratops, 80, 6, false, 2}}};
}();

/// None for a kind that does nothing in a duel.
constexpr const Booster* FindBooster(int id) {
  for (const Booster& booster : Boosters) {
    if (booster.Id() == id) return &booster;
  }
  return nullptr;
}

}  // namespace Glintara::Servers
