/*
 * Finds the area under a pixel, tells a drag from a tremble and passes on the touches of one
 * finger at a time. Hear takes a finger up with its Began and lets it go when it is over, which
 * disabling the area also brings about.
 */
#include "engine/stage/touch/touch_area.h"

#include <cmath>

#include "engine/runtime/console.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<TouchArea> Tag("TouchArea");

namespace {

/// How far a finger may tremble before it is dragged, in units of a canvas.
constexpr float Tremble = 20;

}  // namespace

TouchArea::TouchArea(Drag drag) : _drag(drag) {
  SetAlpha(0);
}

void TouchArea::Bind(Fields& fields) {
  fields.Value("drag", _drag, {{"horizontal", Drag::Horizontal}, {"vertical", Drag::Vertical}});
  SetSorting(ReadSorting(fields));
}

TouchArea* TouchArea::At(Vector2 pixel) {
  const Graphic* top = Drawing::Current().TouchedAt(pixel);
  // The topmost graphic alone decides: if neither it nor its parents have an area, nothing below
  // it is tried.
  return top ? top->Owner().GetInParents<TouchArea>() : nullptr;
}

bool TouchArea::IsDraggedBy(Vector2 way) const {
  const float across = std::abs(way.x);
  const float upright = std::abs(way.y);
  const float tremble = Tremble * Canvas::Density();
  // At a density of 1, a way of (100, 10) is horizontal, and (30, 30) is neither.
  return (_drag == Drag::Horizontal && across > upright && across > tremble) ||
         (_drag == Drag::Vertical && upright > across && upright > tremble);
}

void TouchArea::Hear(const Touch& touch) {
  if (touch.phase == TouchPhase::Began && !_finger) _finger = touch;
  if (!_finger || _finger->id != touch.id) return;
  // Cleared before the listeners run, so one that disables the area here causes no second ending.
  _finger = touch.IsOver() ? std::nullopt : std::optional(touch);
  _touched.Call(touch);
}

void TouchArea::OnDisable() {
  if (_finger) Hear({_finger->id, _finger->position, TouchPhase::Cancelled});
}

}  // namespace Engine
