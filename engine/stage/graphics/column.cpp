/*
 * Stacks the active children downwards and then sets the object's height to what they took,
 * leaving its width alone.
 */
#include "engine/stage/graphics/column.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"

namespace Engine {

const LayoutTag<Column> Tag("Column");

void Column::LayOut() {
  float height = Padding().top;
  // 0 until a child is placed, so spacing comes only between active children.
  float gap = 0;
  for (Object* child : Owner().Children()) {
    if (!child->IsActive()) continue;
    Placement place = child->GetPlacement();
    place.side.y = 1;
    place.anchored_position.y = -(height + gap);
    child->SetPlacement(place);
    height += gap + child->Size().y;
    gap = Spacing();
  }
  Owner().SetSize({Owner().Size().x, height + Padding().bottom});
}

}  // namespace Engine
