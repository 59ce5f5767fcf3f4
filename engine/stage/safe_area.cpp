/*
 * Fits its owner into the screen's safe area at each layout; the fractions are right for a parent
 * that fills the screen.
 */
#include "engine/stage/safe_area.h"

#include "engine/stage/object.h"
#include "engine/stage/screen.h"

namespace Engine {

void SafeArea::OnLayout() {
  const Screen& screen = Screen::Current();
  const Rect area = screen.SafeArea();
  Owner().SetPlacement(
      {.anchor_min = area.Min() / screen.Size(), .anchor_max = area.Max() / screen.Size()});
}

}  // namespace Engine
