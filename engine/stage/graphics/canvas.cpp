/*
 * Fits a canvas to the screen by giving it a size in its own units and a scale that makes up for
 * the camera's view.
 */
#include "engine/stage/graphics/canvas.h"

#include <algorithm>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"

namespace Engine {

const LayoutTag<Canvas> Tag("Canvas");

namespace {

constexpr Vector2 AlwaysVisible{1080, 1920};

}  // namespace

void Canvas::Bind(Fields& fields) {
  _sorting = ReadSorting(fields);
  fields.Value("touchable", _is_touchable);
}

float Canvas::Density() {
  const Vector2 screen = Screen::Current().Size();
  return std::min(screen.x / AlwaysVisible.x, screen.y / AlwaysVisible.y);
}

void Canvas::OnLayout() {
  Object& object = Owner();
  // A canvas inside another keeps its size and place.
  if (object.Parent()->GetInParents<Canvas>()) return;

  const View view = GetView();
  const Vector2 screen = Screen::Current().Size();
  object.SetSize(screen / Density());
  // At 1080 × 2400 pixels and 100 pixels per world unit, the size is 1080 × 2400 and the scale 1 /
  // 100, which covers 10.8 × 24 of the world.
  object.SetScale(Density() / view.Density(screen));
  object.SetPosition(view.center);
}

}  // namespace Engine
