/*
 * Turns the screen's safe area into fractions of the screen and places the object between them.
 * This is worked out anew at each layout, and the last area is remembered only so that the log
 * tells of changes.
 */
#include "engine/stage/graphics/safe_area.h"

#include <sstream>

#include "engine/runtime/console.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/screen.h"

namespace Engine {

const LayoutTag<SafeArea> Tag("SafeArea");

void SafeArea::Bind(Fields& fields) {
  fields.Value("across", _conforms_x);
  fields.Value("upright", _conforms_y);
  fields.Value("logging", _is_logging);
}

void SafeArea::OnLayout() {
  const Screen& screen = Screen::Current();
  Rect area = screen.SafeArea();
  const Vector2 size = screen.Size();
  // A direction that doesn't conform spans the screen from 0 to its full size.
  if (!_conforms_x) area = {{0, area.position.y}, {size.x, area.size.y}};
  if (!_conforms_y) area = {{area.position.x, 0}, {area.size.x, size.y}};
  // On a screen 2000 high, a safe area from 100 to 1900 gives 0.05 to 0.95.
  Owner().SetPlacement(Placement::Between(area.Min() / size, area.Max() / size));
  if (_is_logging && area != _last_area) {
    std::ostringstream text;
    text << "New safe area applied to " << Owner().Name() << ": x=" << area.position.x
         << ", y=" << area.position.y << ", w=" << area.size.x << ", h=" << area.size.y
         << " on full extents w=" << size.x << ", h=" << size.y;
    Console::Log(text.str());
  }
  _last_area = area;
}

}  // namespace Engine
