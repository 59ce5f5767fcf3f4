/*
 * Ties the tag name to `Clip`, a component without members of its own.
 */
#include "engine/stage/graphics/clip.h"

#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Clip> Tag("Clip");

}  // namespace Engine
