#pragma once

#include <cstdint>

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// Draws items by weight. The same seed gives the same items on every phone.
class Spawner {
 public:
  explicit Spawner(std::uint32_t seed);

  /// None when no weight is above 0.
  EItemType GenerateItemFromPreset(const SpawnerPreset& preset);

 private:
  void Step();

  std::uint32_t _state;
};

}  // namespace Glintara::Core::Match3
