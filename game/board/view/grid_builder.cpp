/*
 * Lays out the chequered background and converts between tiles and positions. The grid is centred
 * on the owner, and the two conversions must stay each other's inverse, or touches would hit other
 * tiles than those shown.
 */
#include "game/board/view/grid_builder.h"

#include <cmath>

#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;
using Core::Match3::Cell;

const LayoutTag<GridBuilder> Tag("GridBuilder");

namespace {

constexpr Vector2 HalfOf(const Core::Match3::BoardGrid& grid) {
  return Vector2{static_cast<float>(grid.ColumnCount), static_cast<float>(grid.RowCount)} / 2;
}

}  // namespace

void GridBuilder::OnCreate() {
  for (const int tile : Grid.AllTiles()) {
    const Cell cell = Grid.CellOf(tile);
    const Template& background = (cell.Column + cell.Row) % 2 == 0 ? _dark : _light;
    background.Make(Owner()).SetPosition(GetPositionByIndex(tile));
  }
}

Vector2 GridBuilder::GetPositionByIndex(int tile) const {
  const Cell cell = Grid.CellOf(tile);
  // The middle of the cell: on a grid of 8 by 8, tile 0 lies 3.5 cells from the centre on both
  // axes.
  const Vector2 middle{static_cast<float>(cell.Column) + 0.5f, static_cast<float>(cell.Row) + 0.5f};
  return Owner().Position() + (middle - HalfOf(Grid)) * CellSize;
}

int GridBuilder::GetIndexByPosition(Vector2 position) const {
  const Vector2 place = (position - Owner().Position()) / CellSize + HalfOf(Grid);
  // Rounds down, as a plain cast would turn -0.5 into 0 and count a place just outside as the
  // first column. Outside the grid the result is -1.
  const Cell cell{static_cast<int>(std::floor(place.x)), static_cast<int>(std::floor(place.y))};
  return Grid.Contains(cell) ? Grid.IndexOf(cell) : -1;
}

}  // namespace Glintara::Views::Game
