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
  const struct {
    EItemType Item;
    std::int64_t Weight;
  } kinds[] = {
      {EItemType::Red, preset.RedWeight},
      {EItemType::Green, preset.GreenWeight},
      {EItemType::Blue, preset.BlueWeight},
      {EItemType::Yellow, preset.YellowWeight},
      {EItemType::Pink, preset.PinkWeight},
      {EItemType::Orange, preset.OrangeWeight},
      {EItemType::Propeller, preset.PropellerWeight},
      {EItemType::Bomb, preset.BombWeight},
      {EItemType::VerticalRocket, preset.VerticalRocketWeight},
      {EItemType::HorizontalRocket, preset.HorizontalRocketWeight},
      {EItemType::SuperStone, preset.SuperStoneWeight},
  };

  std::uint32_t total = 0;
  for (const auto& kind : kinds) total += static_cast<std::uint32_t>(kind.Weight);
  const std::int64_t drawn = (std::uint64_t{_state} * total) >> 32;
  Step();

  // Not `sum > drawn`: the first kind wins a little more often than its weight says. Recorded
  // matches count on it.
  std::int64_t sum = 0;
  for (const auto& kind : kinds) {
    if (kind.Weight <= 0) continue;
    sum += kind.Weight;
    if (sum >= drawn) return kind.Item;
  }
  return EItemType::None;
}

}  // namespace Glintara::Core::Match3
