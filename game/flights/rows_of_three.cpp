/*
 * Works out where one gift lies in a centred grid, from its index and the total count.
 */
#include "game/flights/rows_of_three.h"

#include <algorithm>

namespace Glintara::Views {

using Engine::Vector2;

Vector2 PlaceInRowsOfThree(std::size_t index, std::size_t count, Vector2 step) {
  const std::size_t row = index / 3;
  // Needs `index` below `count`, or an unsigned subtraction wraps around.
  const std::size_t in_row = std::min<std::size_t>(3, count - row * 3);
  const float from_middle = static_cast<float>(index % 3) - static_cast<float>(in_row - 1) / 2;
  return step * Vector2{from_middle, -static_cast<float>(row)};
}

}  // namespace Glintara::Views
