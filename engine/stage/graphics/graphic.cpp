#include "engine/stage/graphics/graphic.h"

#include "engine/stage/objects/fields.h"

namespace Engine {

void Graphic::Bind(Fields& fields) {
  fields.Value("color", _color);
  fields.Value("touchable", _is_touchable);
  _sorting = ReadSorting(fields);
}

}  // namespace Engine
