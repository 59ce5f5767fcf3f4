#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <optional>

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// What a player can bring into a match. The numbers are known to the server: new ones go to the
/// end.
enum class EBoosterType {
  None,
  Shield,
  Ice,
  Ivy,
  Poison,
  IceGun,
  ThiefBird,
  Frozen,
  GrayScale,
  Mine,
  PoisonDart,
  Pipe,
  Meteor,
  Lightning,
  LineBomb,
  Hammer,
  SlingShot,
  Glove,
  Tornado,
  PoppingCandy,
  Dice,
  Earthquake,
  Magnet,
  Triceratops,
};

/// The server knows these numbers, too.
enum class BoosterClass { Attack, Score, Defence };

/// How many tiles a blast can hit.
struct TileCounts {
  int Least = 0;
  int Most = 0;
};

struct BoosterFacts {
  EBoosterType Type = EBoosterType::None;
  std::optional<BoosterClass> Class{};
  /// Whether the player has to tap the tile that it aims at.
  bool IsAimed = false;
  /// How many tiles it affects on the board of a match. Its animation relies on these limits.
  TileCounts Tiles{};
  /// For how many milliseconds it stops the clock of a turn.
  int Duration = 0;
  /// What an attack puts on its tiles.
  EObstacleType Obstacle = EObstacleType::None;

  /// Whether the game has this booster. The server knows the names of others, too, but no player
  /// can have them.
  constexpr bool IsBuilt() const { return Class == BoosterClass::Defence || Tiles.Most > 0; }
};

/// In the order of `EBoosterType`.
inline constexpr auto AllBoosters = [] {
  using enum EBoosterType;
  using enum BoosterClass;
  constexpr bool Aimed = true;
  constexpr bool Unaimed = false;
  return std::to_array<BoosterFacts>({
      {None},
      {Shield, Defence},
      {Ice, Attack, Aimed, {4, 9}, 0, EObstacleType::Ice},
      {Ivy, Attack, Aimed, {1, 64}, 0, EObstacleType::Ivy},
      {Poison, Attack, Aimed},
      {IceGun, Attack, Aimed},
      {ThiefBird, Attack},
      {Frozen, Attack, Aimed},
      {GrayScale, Attack},
      {Mine, Attack, Aimed, {3, 3}, 0, EObstacleType::Mine},
      {PoisonDart, Attack, Aimed},
      {Pipe, Attack},
      {Meteor, Score, Unaimed, {15, 15}, 2500},
      {Lightning, Score, Aimed, {8, 8}, 1500},
      {LineBomb, Score, Aimed, {8, 8}, 2500},
      {Hammer, Score, Aimed, {3, 5}, 2200},
      {SlingShot, Score, Aimed, {1, 65}, 3500},  // its target may have the blasted color, too
      {Glove, Score},
      {Tornado, Score},
      {PoppingCandy, Score, Aimed},
      {Dice, Score, Aimed},
      {Earthquake, Score, Aimed},
      {Magnet, Score, Aimed},
      {Triceratops, Score, Unaimed, {16, 16}, 2000},
  });
}();

static_assert(
    [] {
      for (std::size_t i = 0; i < AllBoosters.size(); ++i) {
        if (AllBoosters[i].Type != static_cast<EBoosterType>(i)) return false;
      }
      return true;
    }(),
    "A booster isn't in its place in the table");

/// Also takes numbers from the server or another client. Unknown ones are treated like `None`.
constexpr const BoosterFacts& FactsOf(EBoosterType booster) {
  const auto number = static_cast<std::size_t>(booster);
  return AllBoosters[number < AllBoosters.size() ? number : 0];
}

/// The longest time for which any booster stops the clock, in milliseconds.
inline constexpr int LongestBooster =
    std::ranges::max(AllBoosters, {}, &BoosterFacts::Duration).Duration;

namespace BoosterUtils {

constexpr bool IsAttackBooster(EBoosterType booster) {
  return FactsOf(booster).Class == BoosterClass::Attack;
}
constexpr bool IsScoreBooster(EBoosterType booster) {
  return FactsOf(booster).Class == BoosterClass::Score;
}

}  // namespace BoosterUtils

}  // namespace Glintara::Core::Match3
