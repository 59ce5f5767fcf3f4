/*
 * Ties the tag name to `CanvasGroup` and reads its alpha and touch setting from a layout's fields.
 */
#include "engine/stage/graphics/canvas_group.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<CanvasGroup> Tag("CanvasGroup");

void CanvasGroup::Bind(Fields& fields) {
  fields.Value("alpha", _alpha);
  fields.Value("touchable", _is_touchable);
}

}  // namespace Engine
