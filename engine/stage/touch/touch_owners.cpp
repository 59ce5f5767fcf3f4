/*
 * Picks an owner for each finger and passes its touches on to that area until it is over. Deliver
 * drives this: Begin chooses the first owner, and LookForDrag may hand the finger over once, to an
 * area that is dragged its way. Update has to run before Deliver in a frame, as it renews the time
 * by which IsUnseen judges an area that has just appeared.
 */
#include "engine/stage/touch/touch_owners.h"

#include <algorithm>
#include <utility>

#include "engine/stage/graphics/canvas.h"

namespace Engine {

namespace {

TouchArea* AreaAround(const TouchArea& area) {
  const Object* parent = area.Owner().Parent();
  return parent ? parent->GetInParents<TouchArea>() : nullptr;
}

}  // namespace

void TouchOwners::Update() {
  const bool is_there = TouchArea::At(_last_tap.place) == _last_tap.area.Get();
  if (is_there) _last_tap.seen_at = Clock::Current().RealTime();
}

bool TouchOwners::IsUnseen(const TouchArea& area, Vector2 place) const {
  constexpr Seconds TimeToSee{0.25};
  constexpr float Near = 100;  // in units of a canvas
  return &area != _last_tap.area.Get() && &area == TouchArea::At(_last_tap.place) &&
         (place - _last_tap.place).Length() < Near * Canvas::Density() &&
         Clock::Current().RealTime() - _last_tap.seen_at < TimeToSee;
}

void TouchOwners::Deliver(const Touch& touch) {
  if (touch.phase == TouchPhase::Began) _fingers.push_back(Begin(touch));
  const auto finger = std::ranges::find(_fingers, touch.id, &Finger::id);
  if (!finger->is_dragging && touch.phase != TouchPhase::Cancelled) LookForDrag(*finger, touch);

  // Copied, as the finger is erased before its owner hears of the end.
  const Ref<TouchArea> owner = finger->owner;
  if (touch.IsOver()) {
    if (owner && !finger->is_dragging)
      _last_tap = {finger->began_at, owner, Clock::Current().RealTime()};
    _fingers.erase(finger);
  }
  if (owner) owner->Hear(touch);
}

TouchOwners::Finger TouchOwners::Begin(const Touch& touch) {
  TouchArea* innermost = TouchArea::At(touch.position);
  Finger finger{.id = touch.id, .began_at = touch.position, .began_on = innermost, .owner = {}};
  // An area with a drag direction gets no finger yet; it has to wait for LookForDrag.
  if (innermost && innermost->_drag == TouchArea::Drag::None &&
      !IsUnseen(*innermost, touch.position)) {
    finger.owner = innermost;
  }
  // Goes on to the outermost area, so of several moving ones that one wins.
  for (TouchArea* area = innermost; area; area = AreaAround(*area)) {
    if (!area->_is_moving) continue;
    finger.owner = area;
    finger.is_dragging = true;
  }
  return finger;
}

void TouchOwners::LookForDrag(Finger& finger, const Touch& touch) {
  const Vector2 way = touch.position - finger.began_at;
  TouchArea* area = finger.began_on.Get();
  while (area && !area->IsDraggedBy(way)) area = AreaAround(*area);
  if (!area) return;

  const Ref<TouchArea> previous = std::exchange(finger.owner, area);
  finger.is_dragging = true;
  if (previous) previous->Hear({touch.id, touch.position, TouchPhase::Cancelled});
  // The new owner is told the place where the finger began, so the way up to now isn't lost to it.
  if (finger.owner) finger.owner->Hear({touch.id, finger.began_at, TouchPhase::Began});
}

}  // namespace Engine
