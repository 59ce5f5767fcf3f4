#pragma once

#include <array>
#include <vector>

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/ref.h"
#include "game/board/view/grid_builder.h"
#include "game/board/view/item.h"

namespace Glintara::Views::Game {

/// Items that fall together, each on its own way from tile to tile. Time counts in tiles: an item
/// falls through one in a time of 1.
class FallingItems {
 public:
  explicit FallingItems(const GridBuilder& grid) : _grid(grid) {}

  /// The item waits above the board for its turn, then falls onto its first tile.
  void Enter(Item& item, int tile);
  /// The item falls on from `from_tile` once it is there, and not before those added earlier.
  void Fall(Item& item, int from_tile, int to_tile);

  /// The time at which the last item arrives.
  float End() const { return _end; }
  /// Moves all items to where they are at this time, which must never go back.
  void MoveTo(float time);

 private:
  struct Step {
    Engine::Ref<Item> Item;
    float Begin;
    Engine::Vector2 From;
    Engine::Vector2 To;
    bool Lands = true;  // the item falls no further
  };

  void Add(const Step& step, int tile);

  const GridBuilder& _grid;
  std::vector<Step> _steps;
  std::array<int, Core::Match3::MatchGrid.TileCount()> _arrivals{};  // 1 + the step that led there
  float _newest_begin = 0;
  float _end = 0;
};

}  // namespace Glintara::Views::Game
