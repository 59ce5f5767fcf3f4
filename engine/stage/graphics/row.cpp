/*
 * Sets the active children side by side, then fits the object around them.
 */
#include "engine/stage/graphics/row.h"

#include <algorithm>

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Engine {

const LayoutTag<Row> Tag("Row");

void Row::LayOut() {
  float width = Padding().left;
  float height = 0;
  // Stays 0 until a child is placed, so no spacing precedes the first.
  float gap = 0;
  for (Object* child : Owner().Children()) {
    if (!child->IsActive()) continue;
    Placement place = child->GetPlacement();
    place.side.x = 0;
    place.anchored_position.x = width + gap;
    child->SetPlacement(place);
    width += gap + child->Size().x;
    gap = Spacing();
    // A child whose height is a part of the row's can't help decide that height.
    if (place.part.y == 0) height = std::max(height, child->Size().y);
  }
  Owner().SetSize({width + Padding().right, Padding().top + height + Padding().bottom});
}

}  // namespace Engine
