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

  /// From above the board, where it waits for its turn, onto its first tile.
  void Enter(Item& item, int tile);
  /// It sets off once it has arrived at `from_tile`, and not before those that were added earlier.
  void Fall(Item& item, int from_tile, int to_tile);

  /// When the last one arrives.
  float End() const { return _end; }
  /// To where everything is by then. Time never goes back.
  void MoveTo(float time);

 private:
  struct Step {
    Engine::Ref<Item> Item;
    float Begin;
    Engine::Vector2 From;
    Engine::Vector2 To;
    bool Lands = true;  // nothing follows
  };

  void Add(const Step& step, int tile);

  const GridBuilder& _grid;
  std::vector<Step> _steps;
  std::array<int, Core::Match3::MatchGrid.TileCount()> _arrivals{};  // 1 + the step that led there
  float _newest_begin = 0;
  float _end = 0;
};

}  // namespace Glintara::Views::Game
