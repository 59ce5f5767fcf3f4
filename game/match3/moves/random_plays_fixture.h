#pragma once

#include <initializer_list>
#include <utility>
#include <vector>

#include "engine/runtime/random.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/board.h"

// For tests that play at random. The same seed gives the same game.
namespace Glintara::Core::Match3 {

class Dice {
 public:
  explicit Dice(int seed) : _random(seed) {}

  int Roll(int count) { return _random.Range(0, count); }
  bool OneIn(int count) { return Roll(count) == 0; }
  template <class T>
  T Pick(std::initializer_list<T> choices) {
    return choices.begin()[Roll(static_cast<int>(choices.size()))];
  }

 private:
  Engine::Random _random;
};

/// Boards of all sorts, and far from what a match looks like: few colors or many, full of power-ups
/// or of obstacles, with holes, and with spawners that bring a single color or nothing at all.
inline Board RollBoard(Dice& dice) {
  SpawnerPreset weights = AllColorsAlike;
  if (dice.OneIn(20)) {
    weights = {};
    for (int count = dice.Roll(4); count > 0; --count) {
      weights.WeightOf(Colors[dice.Roll(6)]) = dice.Roll(50);
    }
  }
  const int color_count = 1 + dice.Roll(6);
  const int power_ups = dice.Pick({0, 3, 10, 50, 100});
  const int obstacles = dice.Pick({0, 0, 5, 30, 80});
  const int holes = dice.Pick({0, 0, 0, 10});

  std::vector<Tile> tiles(64);
  for (int index = 0; index < 64; ++index) {
    Tile& tile = tiles[index];
    tile = {.TileType = ETileType::Refillable,
            .ItemType = Colors[dice.Roll(color_count)],
            .SpawnerValue = index >= 56 ? 1 : 0,
            .SpawnerPreset = weights};
    if (dice.Roll(100) < power_ups) tile.ItemType = static_cast<EItemType>(7 + dice.Roll(5));
    if (dice.Roll(100) < obstacles)
      tile.ObstacleType = static_cast<EObstacleType>(1 + dice.Roll(3));
    if (dice.Roll(100) < holes) tile.ItemType = EItemType::None;
    if (dice.Roll(100) < holes) tile.TileType = ETileType::Disabled;
  }
  return Board(MatchGrid, std::move(tiles));
}

inline SwipeData RollSwipe(Dice& dice) {
  const int start = dice.Roll(64);
  const int column = start % 8;
  const int row = start / 8;
  // One step to one side or the other, but never off the board.
  const auto step = [&](int place) { return place == 0 || (place < 7 && dice.OneIn(2)) ? 1 : -1; };
  return {start, dice.OneIn(2) ? start + step(column) : start + 8 * step(row)};
}

inline const PlayData& RollAction(Dice& dice, BoardCommandsGenerator& generator) {
  const int kind = dice.Roll(10);
  if (kind < 5) return generator.GetPlayData(RollSwipe(dice));
  if (kind < 7) return generator.GetPlayData(dice.Roll(64));
  if (kind < 9) {
    const auto& booster = AllBoosters[dice.Roll(AllBoosters.size())];
    return generator.GetPlayData(booster.Type, dice.Roll(64));
  }
  return generator.GetPlayDataToRemoveObstacles();
}

}  // namespace Glintara::Core::Match3
