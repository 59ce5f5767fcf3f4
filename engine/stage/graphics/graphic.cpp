#include "engine/stage/graphics/graphic.h"

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/objects/fields.h"

namespace Engine {

void Graphic::Bind(Fields& fields) {
  fields.Value("color", _color);
  fields.Value("touchable", _is_touchable);
  if (!Owner().Get<Canvas>()) _sorting = ReadSorting(fields);  // else the canvas has it
}

}  // namespace Engine
