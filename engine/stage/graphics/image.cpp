/*
 * Draws a picture or a plain colour into the object's rectangle, narrowed to the fill amount. The
 * narrowed area is worked out first; then a sliced picture is drawn anew at that width, while any
 * other is stretched to the full size and cut.
 */
#include "engine/stage/graphics/image.h"

#include <algorithm>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/pixels/draw_picture.h"

namespace Engine {

const LayoutTag<Image> Tag("Image");

void Image::Bind(Fields& fields) {
  Graphic::Bind(fields);
  SetPicture(fields.Text("picture").value_or(""));
  fields.Value("fill", _fill_amount);
  fields.Value("fill-from", _fill_from, {{"left", Side::Left}, {"right", Side::Right}});
  const Placement& place = Owner().GetPlacement();
  // A size in either direction counts, so the picture's own size never replaces a partly given
  // one.
  const bool has_size = place.part != Vector2() || place.units != Vector2();
  if (_picture && !has_size) Owner().SetSize(_picture->Size());
}

void Image::SetPicture(std::string_view name) {
  _picture = Drawing::GetPicture(name);
}

void Image::Draw(const Brush& brush) {
  const float amount = std::clamp(_fill_amount, 0.0f, 1.0f);
  if (amount == 0) return;
  const bool has_slices = _picture && _picture->Slices() != Edges();

  const Rect whole = Bounds();
  Rect area = whole;
  area.size.x *= amount;
  // Filled to 0.1, a 200 by 40 picture would be 20 wide; here it stays 40. An amount of 0 has
  // already returned and shows nothing.
  if (has_slices) area.size.x = std::max(area.size.x, std::min(whole.size.x, whole.size.y));
  if (_fill_from == Side::Right) area.position.x += whole.size.x - area.size.x;

  if (!_picture) {
    brush.painter.Draw(Drawing::Current().White(), area, brush.to_screen, brush.color);
  } else if (amount == 1 || has_slices) {
    DrawPicture(brush.painter, *_picture, area, brush.to_screen, brush.density, brush.color);
  } else {
    const bool keeps_left = _fill_from == Side::Left;
    const TexturePart pixels = StretchedPicture(*_picture, whole.size, brush.density);
    // The cut takes the same share as the area, so the pixels keep their scale: 0.25 from the
    // right shows 0.75 to 1.
    brush.painter.Draw(
        keeps_left ? pixels.Cut({0, 0}, {amount, 1}) : pixels.Cut({1 - amount, 0}, {1, 1}), area,
        brush.to_screen, brush.color);
  }
}

}  // namespace Engine
