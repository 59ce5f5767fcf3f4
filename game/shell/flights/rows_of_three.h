#pragma once

#include <cstddef>

#include "engine/stage/geometry/geometry.h"

namespace Glintara::Views {

/// How gifts lie: in rows of three, each around the middle. Gives the place of one of them from the
/// middle of the first row, when neighbours are `step` apart.
Engine::Vector2 PlaceInRowsOfThree(std::size_t index, std::size_t count, Engine::Vector2 step);

}  // namespace Glintara::Views
