#pragma once

#include <cstdint>
#include <utility>

namespace Glintara::Core::Match3 {

// The server, the rival's client and recorded matches know these kinds by their numbers: never
// change them.

enum class ETileType : std::uint8_t {
  Disabled,  // no part of the playing field
  Refillable,
};

enum class EItemType : std::uint8_t {
  None,
  Red,
  Green,
  Blue,
  Yellow,
  Pink,
  Orange,
  Bomb,
  HorizontalRocket,
  VerticalRocket,
  Propeller,
  SuperStone,
};

enum class EObstacleType : std::uint8_t { None, Ice, Ivy, Mine };

inline constexpr EItemType Colors[] = {EItemType::Red,    EItemType::Green, EItemType::Blue,
                                       EItemType::Yellow, EItemType::Pink,  EItemType::Orange};

namespace ItemUtils {

constexpr bool HasColor(EItemType item) {
  return EItemType::Red <= item && item <= EItemType::Orange;
}
constexpr bool HasPowerUp(EItemType item) {
  return EItemType::Bomb <= item && item <= EItemType::SuperStone;
}
constexpr bool IsRocket(EItemType item) {
  return item == EItemType::HorizontalRocket || item == EItemType::VerticalRocket;
}

}  // namespace ItemUtils

namespace ObstacleUtils {

/// Whether the item underneath stays where it is: not swapped, tapped or moved by a refill.
constexpr bool BlocksTile(EObstacleType obstacle) {
  return obstacle == EObstacleType::Ice || obstacle == EObstacleType::Ivy;
}

}  // namespace ObstacleUtils

/// How often each item is drawn, relative to the others. 0 or less: never.
struct SpawnerPreset {
  int RedWeight = 0;
  int GreenWeight = 0;
  int BlueWeight = 0;
  int YellowWeight = 0;
  int PinkWeight = 0;
  int OrangeWeight = 0;
  int PropellerWeight = 0;
  int BombWeight = 0;
  int VerticalRocketWeight = 0;
  int HorizontalRocketWeight = 0;
  int SuperStoneWeight = 0;

  /// The weight of any item except `None`.
  int& WeightOf(EItemType item);

  /// Whether any item can be drawn.
  bool IsValid() const;

  friend bool operator==(const SpawnerPreset&, const SpawnerPreset&) = default;
};

/// In the order in which a spawner goes through them.
inline constexpr std::pair<EItemType, int SpawnerPreset::*> SpawnerWeights[] = {
    {EItemType::Red, &SpawnerPreset::RedWeight},
    {EItemType::Green, &SpawnerPreset::GreenWeight},
    {EItemType::Blue, &SpawnerPreset::BlueWeight},
    {EItemType::Yellow, &SpawnerPreset::YellowWeight},
    {EItemType::Pink, &SpawnerPreset::PinkWeight},
    {EItemType::Orange, &SpawnerPreset::OrangeWeight},
    {EItemType::Propeller, &SpawnerPreset::PropellerWeight},
    {EItemType::Bomb, &SpawnerPreset::BombWeight},
    {EItemType::VerticalRocket, &SpawnerPreset::VerticalRocketWeight},
    {EItemType::HorizontalRocket, &SpawnerPreset::HorizontalRocketWeight},
    {EItemType::SuperStone, &SpawnerPreset::SuperStoneWeight},
};

/// Stones of all colors are equally likely, and there are no power-ups.
inline constexpr SpawnerPreset AllColorsAlike{20, 20, 20, 20, 20, 20};

struct Tile {
  ETileType TileType = ETileType::Disabled;
  EItemType ItemType = EItemType::None;
  int SpawnerValue = 0;
  Match3::SpawnerPreset SpawnerPreset;  // what a spawner draws from
  EObstacleType ObstacleType = EObstacleType::None;
  int LockValue = 0;  // how many animations hold the tile

  bool IsBlocked() const { return ObstacleUtils::BlocksTile(ObstacleType); }
  bool IsLocked() const { return LockValue > 0; }
  bool HasItem() const { return ItemType != EItemType::None; }
  bool HasObstacle() const { return ObstacleType != EObstacleType::None; }
  bool IsRefillable() const { return TileType == ETileType::Refillable; }
  bool IsSpawner() const { return SpawnerValue > 0; }

  friend bool operator==(const Tile&, const Tile&) = default;
};

}  // namespace Glintara::Core::Match3
