#include "engine/stage/graphics/safe_area.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"

namespace Engine {

const LayoutTag<SafeArea> Tag("SafeArea");

void SafeArea::OnLayout() {
  const Screen& screen = Screen::Current();
  const Rect area = screen.SafeArea();
  Owner().SetPlacement(Placement::Between(area.Min() / screen.Size(), area.Max() / screen.Size()));
}

}  // namespace Engine
