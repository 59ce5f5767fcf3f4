#pragma once

#include <cstddef>

#include "engine/stage/geometry/geometry.h"

namespace Glintara::Views {

/// Gifts are shown in rows of three, each row centred. Returns the place of one gift, measured from
/// the middle of the first row. `step` is the distance between neighbours.
Engine::Vector2 PlaceInRowsOfThree(std::size_t index, std::size_t count, Engine::Vector2 step);

}  // namespace Glintara::Views
