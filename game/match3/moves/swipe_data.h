#pragma once

namespace Glintara::Core::Match3 {

/// A swipe from one tile towards its neighbour. At most one direction is set.
struct SwipeData {
  int StartTileIndex = -1;
  int EndTileIndex = -1;
  bool SwipedUp = false;
  bool SwipedDown = false;
  bool SwipedLeft = false;
  bool SwipedRight = false;

  bool SwipedHorizontal() const { return SwipedLeft || SwipedRight; }
};

}  // namespace Glintara::Core::Match3
