#pragma once

#include <cstdlib>
#include <string>

namespace Glintara::Core::Match3 {

/// A swipe from one tile to its neighbour.
struct SwipeData {
  int StartTileIndex = -1;
  int EndTileIndex = -1;

  bool SwipedHorizontal() const { return std::abs(EndTileIndex - StartTileIndex) == 1; }

  std::string ToString() const;
};

}  // namespace Glintara::Core::Match3
