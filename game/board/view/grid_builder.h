#pragma once

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/template.h"
#include "game/match3/tiles/board_grid.h"

namespace Glintara::Views::Game {

/// Where the tiles lie in the world, and the pictures below them. The board's middle is the place
/// of this object.
class GridBuilder final : public Engine::Component {
 public:
  static constexpr float CellSize = 1.34f;
  /// Of a canvas, in a unit of the world.
  static constexpr float CanvasUnits = 128 / CellSize;

  /// The middle of the tile.
  Engine::Vector2 GetPositionByIndex(int tile) const;
  /// -1 beside the board.
  int GetIndexByPosition(Engine::Vector2 position) const;

 protected:
  void OnCreate() override;

 private:
  static constexpr Core::Match3::BoardGrid Grid = Core::Match3::MatchGrid;

  Engine::Template _dark = Child("Dark");
  Engine::Template _light = Child("Light");
};

}  // namespace Glintara::Views::Game
