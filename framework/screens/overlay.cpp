/*
 * Reads a popup's own overlay opacity and color from its layout; BringToFront hands them to the
 * canvas.
 */
#include "framework/screens/overlay.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Qtr::Popups {

const Engine::LayoutTag<Overlay> Tag("Overlay");

void Overlay::Bind(Engine::Fields& fields) {
  fields.Value("overlay-opacity", Opacity);
  fields.Value("overlay-color", Color);
}

}  // namespace Qtr::Popups
