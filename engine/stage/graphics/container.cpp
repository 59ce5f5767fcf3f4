/*
 * Reads the padding and spacing that containers lay out with.
 */
#include "engine/stage/graphics/container.h"

#include "engine/stage/objects/fields.h"

namespace Engine {

void Container::Bind(Fields& fields) {
  fields.Value("padding", _padding);
  fields.Value("spacing", _spacing);
}

}  // namespace Engine
