/*
 * Gives the active children equal cells, row after row, then sizes the object to hold them and the
 * padding. The children are counted first, because the shift of the last row depends on how many
 * cells it lacks.
 */
#include "engine/stage/graphics/grid.h"

#include <algorithm>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Grid> Tag("Grid");

void Grid::Bind(Fields& fields) {
  Container::Bind(fields);
  fields.Value("columns", _columns);
  if (_columns < 1) fields.Refuse("columns", "at least 1");
  fields.Value("cell", _cell);
  fields.Value("first-row", _first_row, {{"top", FirstRow::Top}, {"bottom", FirstRow::Bottom}});
  fields.Value("last-row-centered", _is_last_row_centered);
}

void Grid::LayOut() {
  const bool goes_down = _first_row == FirstRow::Top;
  const float beside = Padding().left;
  const float before = goes_down ? Padding().top : Padding().bottom;
  const auto begin = [this](int index, float cell) {
    return static_cast<float>(index) * (cell + Spacing());
  };

  const auto shown = static_cast<int>(std::ranges::count_if(
      Owner().Children(), [](const Object* child) { return child->IsActive(); }));
  // With 7 children in 3 columns, the last row lacks (3 - 1) % 3 = 2 cells, and half of two steps
  // centres its child. The outer modulo turns 3 into 0 for a full row. A single row needs no
  // shift, since the grid becomes only as wide as its children.
  const int missing =
      _is_last_row_centered && shown > _columns ? (_columns - shown % _columns) % _columns : 0;
  int count = 0;
  for (Object* child : Owner().Children()) {
    if (!child->IsActive()) continue;
    const bool is_in_last_row = count / _columns == (shown - 1) / _columns;
    const float aside = is_in_last_row ? begin(missing, _cell.x) / 2 : 0;
    const float x = beside + aside + begin(count % _columns, _cell.x);
    const float y = before + begin(count / _columns, _cell.y);
    Placement place = child->GetPlacement();
    place.part = {};
    place.units = _cell;
    // Positions count from the edge where the first row lies, so y is negative on the way down.
    place.side = {0, goes_down ? 1.0f : 0.0f};
    place.anchored_position = {x, goes_down ? -y : y};
    child->SetPlacement(place);
    ++count;
  }

  const int columns = std::min(count, _columns);
  // Rounds up: 7 children in 3 columns take 3 rows.
  const int rows = (count + _columns - 1) / _columns;
  const auto length = [&](int cells, float cell) {
    return cells > 0 ? begin(cells - 1, cell) + cell : 0;
  };
  Owner().SetSize({Padding().left + length(columns, _cell.x) + Padding().right,
                   Padding().bottom + length(rows, _cell.y) + Padding().top});
}

}  // namespace Engine
