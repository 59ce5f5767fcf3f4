#include "game/match3/tiles/spawner.h"

namespace Glintara::Core::Match3 {

Spawner::Spawner(std::uint32_t seed) : _state(seed) {
  Step();
}

void Spawner::Step() {
  _state ^= _state << 13;
  _state ^= _state >> 17;
  _state ^= _state << 5;
}

EItemType Spawner::GenerateItemFromPreset(const SpawnerPreset& preset) {
  std::uint32_t total = 0;
  for (const auto& [item, weight] : SpawnerWeights)
    total += static_cast<std::uint32_t>(preset.*weight);
  const std::int64_t drawn = (std::uint64_t{_state} * total) >> 32;
  Step();

  // Not `sum > drawn`: the first kind wins a little more often than its weight says. Recorded
  // matches count on it.
  std::int64_t sum = 0;
  for (const auto& [item, weight] : SpawnerWeights) {
    if (preset.*weight <= 0) continue;
    sum += preset.*weight;
    if (sum >= drawn) return item;
  }
  return EItemType::None;
}

}  // namespace Glintara::Core::Match3
