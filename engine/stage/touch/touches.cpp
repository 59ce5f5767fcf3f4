/*
 * Queues what is reported of fingers and turns it into one list of touches a frame. Begin, Move,
 * End and CancelAll change just the queue; Update runs it through Apply, holds back what must wait
 * for a later frame and then delivers the list to the owners. A finger thus shows at most one
 * beginning or end in a frame.
 */
#include "engine/stage/touch/touches.h"

#include <algorithm>
#include <cstddef>

#include "engine/stage/pixels/screen.h"

namespace Engine {

namespace {

Vector2 PositionOf(const SDL_TouchFingerEvent& finger) {
  // SDL counts from 0 to 1 from the top, Touch in pixels from the bottom: 0.25 of a height of 200
  // becomes 150.
  return Vector2{finger.x, 1 - finger.y} * Screen::Current().Size();
}

}  // namespace

Touches::Touches(FrameLoop& loop) : _step(loop.On(FramePhase::FirstFrame, [this] { Update(); })) {
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
}

void Touches::Read(const SDL_Event& event) {
  const SDL_TouchFingerEvent& finger = event.tfinger;
  switch (event.type) {
    case SDL_FINGERDOWN:
      return Begin(finger.fingerId, PositionOf(finger));
    case SDL_FINGERMOTION:
      return Move(finger.fingerId, PositionOf(finger));
    case SDL_FINGERUP:
      return End(finger.fingerId, PositionOf(finger));
    case SDL_APP_WILLENTERBACKGROUND:
      return CancelAll();
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) CancelAll();
      return;
  }
}

void Touches::Begin(std::int64_t id, Vector2 position) {
  _changes.push_back({id, position, TouchPhase::Began});
}

void Touches::Move(std::int64_t id, Vector2 position) {
  _changes.push_back({id, position, TouchPhase::Moved});
}

void Touches::End(std::int64_t id, Vector2 position) {
  _changes.push_back({id, position, TouchPhase::Ended});
}

void Touches::CancelAll() {
  // What still waits is dropped, so a finger that hasn't been seen to begin never is.
  _changes.clear();
  for (const Touch& touch : _touches) {
    _changes.push_back({touch.id, touch.position, TouchPhase::Cancelled});
  }
}

void Touches::Update() {
  std::erase_if(_touches, [](const Touch& touch) { return touch.IsOver(); });
  for (Touch& touch : _touches) touch.phase = TouchPhase::Stationary;

  std::size_t kept = 0;
  for (const Touch& change : _changes) {
    const auto end = _changes.begin() + static_cast<std::ptrdiff_t>(kept);
    const auto is_same_finger = [&](const Touch& earlier) { return earlier.id == change.id; };
    // Once one change of a finger waits, its later ones wait as well, or an end could overtake its
    // beginning.
    const bool has_to_wait = std::any_of(_changes.begin(), end, is_same_finger);
    if (has_to_wait || !Apply(change)) _changes[kept++] = change;
  }
  _changes.resize(kept);

  _owners.Update();
  for (const Touch& touch : _touches) _owners.Deliver(touch);
}

bool Touches::Apply(const Touch& change) {
  const auto touch = std::ranges::find(_touches, change.id, &Touch::id);
  const bool is_new = touch == _touches.end();
  if (change.phase == TouchPhase::Began) {
    if (!is_new) {
      // The finger has been lifted, but the system hasn't reported it.
      const bool is_seen = touch->phase != TouchPhase::Began;
      if (is_seen && !touch->IsOver()) touch->phase = TouchPhase::Cancelled;
      return false;
    }
    // While the one finger is down, another's beginning is dropped; if it ends in this frame, the
    // beginning waits for the next.
    if (!_is_multi_touch && !_touches.empty()) return !_touches.front().IsOver();
    _touches.push_back(change);
    return true;
  }

  // Belongs to a finger that was dropped or is gone, so it counts as done.
  if (is_new) return true;
  // Lets a beginning and an end each stand for a whole frame.
  if (touch->phase == TouchPhase::Began || touch->IsOver()) return false;
  if (change.phase != TouchPhase::Moved || change.position != touch->position) *touch = change;
  return true;
}

}  // namespace Engine
