/*
 * Draws a picture centred on its object, scaled from picture units to world units.
 */
#include "engine/stage/graphics/sprite.h"

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Sprite> Tag("Sprite");

void Sprite::Bind(Fields& fields) {
  Graphic::Bind(fields);
  SetPicture(fields.Text("picture").value_or(""));
  // A scale of zero or below is no use as a measure of sharpness, so the former value stays.
  if (const float scale = Owner().Scale().x; scale > 0) SetSharpUpTo(scale);
}

void Sprite::SetPicture(std::string_view name) {
  _picture = Drawing::GetPicture(name);
}

Rect Sprite::Bounds() const {
  const Vector2 size = _picture ? _picture->Size() * PictureUnit : Vector2();
  // A picture of 200 by 100 covers 2 by 1, from (-1, -0.5); without a picture the size is zero.
  return {size * -0.5f, size};
}

void Sprite::Draw(const Brush& brush) {
  if (!_picture) return;
  const TexturePart pixels = _picture->At(brush.density * PictureUnit * _sharp_up_to);
  brush.painter.Draw(pixels, Bounds(), brush.to_screen, brush.color);
}

}  // namespace Engine
