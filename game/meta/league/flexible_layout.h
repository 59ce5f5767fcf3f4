#pragma once

#include <cstddef>

#include "engine/stage/geometry/geometry.h"

namespace Glintara::Views::League {

/// Items of one size in rows of three, each row in the middle of the width.
struct FlexibleLayout {
  static constexpr std::size_t MaxItemCount = 6;

  Engine::Vector2 ItemSize;
  Engine::Vector2 Gap;
  float Width = 0;

  /// How far one of them lies from the upper left corner of the whole, to the right and down.
  Engine::Vector2 GetItemPosition(std::size_t index, std::size_t count) const;
};

}  // namespace Glintara::Views::League
