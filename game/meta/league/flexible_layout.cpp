/*
 * Places items in centred rows of three, where the last row may be shorter.
 */
#include "game/meta/league/flexible_layout.h"

#include <algorithm>

namespace Glintara::Views::League {

using Engine::Vector2;

Vector2 FlexibleLayout::GetItemPosition(std::size_t index, std::size_t count) const {
  constexpr std::size_t RowSize = 3;
  const std::size_t row = index / RowSize;
  const auto in_row = static_cast<float>(std::min(RowSize, count - row * RowSize));
  const Vector2 step = ItemSize + Gap;
  // Two items of 100 with a gap of 10 take 2 * 110 - 10 = 210.
  const float row_width = in_row * step.x - Gap.x;
  return {step.x * static_cast<float>(index % RowSize) + (Width - row_width) / 2,
          step.y * static_cast<float>(row)};
}

}  // namespace Glintara::Views::League
