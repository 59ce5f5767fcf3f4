/*
 * Reaches the weights of a preset by item, through the table SpawnerWeights.
 */
#include "game/match3/tiles/tile.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

int& SpawnerPreset::WeightOf(EItemType item) {
  const auto* found =
      std::ranges::find(SpawnerWeights, item, [](auto& kind) { return kind.first; });
  // The item must be in the table. None isn't, and the search would end past the last entry.
  return this->*found->second;
}

bool SpawnerPreset::IsValid() const {
  return std::ranges::any_of(SpawnerWeights, [&](auto& kind) { return this->*kind.second > 0; });
}

}  // namespace Glintara::Core::Match3
