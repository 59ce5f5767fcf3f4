#pragma once

namespace Glintara::Core::Match3 {

/// What a player can bring into a match. The numbers are known to the server.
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

namespace BoosterUtils {

constexpr bool IsDefenceBooster(EBoosterType booster) {
  return booster == EBoosterType::Shield;
}
constexpr bool IsAttackBooster(EBoosterType booster) {
  return EBoosterType::Ice <= booster && booster <= EBoosterType::Pipe;
}
constexpr bool IsScoreBooster(EBoosterType booster) {
  return EBoosterType::Meteor <= booster && booster <= EBoosterType::Triceratops;
}

/// Whether the player has to tap the tile that it aims at.
constexpr bool RequiresUserAction(EBoosterType booster) {
  switch (booster) {
    case EBoosterType::Ice:
    case EBoosterType::Ivy:
    case EBoosterType::Poison:
    case EBoosterType::IceGun:
    case EBoosterType::Frozen:
    case EBoosterType::Mine:
    case EBoosterType::PoisonDart:
    case EBoosterType::Lightning:
    case EBoosterType::LineBomb:
    case EBoosterType::Hammer:
    case EBoosterType::SlingShot:
    case EBoosterType::PoppingCandy:
    case EBoosterType::Dice:
    case EBoosterType::Earthquake:
    case EBoosterType::Magnet:
      return true;
    default:
      return false;
  }
}

}  // namespace BoosterUtils

}  // namespace Glintara::Core::Match3
