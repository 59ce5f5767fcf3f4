#include "engine/stage/touch/scroll.h"

#include <algorithm>
#include <cmath>

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/clip.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Scroll> Tag("Scroll");

namespace {

/// The distance from its goal at which a gliding child can be tapped again.
constexpr float NearlyThere = 10;

/// The frame after a pause may be very short. The speed of the finger is measured with at least
/// this time, as it would seem far too high otherwise.
constexpr Seconds ShortestFrame{1.0 / 240};

}  // namespace

void Scroll::Bind(Fields& fields) {
  fields.Child("Content", _content);
}

void Scroll::OnCreate() {
  Owner().Add<Clip>();
  _area = Owner().Add<TouchArea>(TouchArea::Drag::Vertical);
  UntilDestroyed() += _area->OnTouch([this](const Touch& touch) { Follow(touch); });
}

void Scroll::OnLayout() {
  if (!_is_held && !_glide.IsActive()) _position = Inside(_position);
  Placement place = _content->GetPlacement();
  place.side.y = 1;
  place.anchored_position.y = _position;
  _content->SetPlacement(place);
}

float Scroll::LastPosition() const {
  return std::max(0.0f, _content->Size().y - Owner().Size().y);
}

float Scroll::Inside(float position) const {
  return std::clamp(position, 0.0f, LastPosition());
}

void Scroll::JumpTo(float position) {
  Stop();
  _position = Inside(position);
}

void Scroll::Follow(const Touch& touch) {
  const float finger = touch.position.y / Canvas::Density();
  const float way = finger - std::exchange(_finger, finger);
  if (touch.phase == TouchPhase::Began) {
    Stop();
    _is_held = true;
    _speed = 0;
  } else if (way != 0 || !touch.IsOver()) {
    MoveBy(way);
  }
  if (touch.IsOver()) Throw();
}

void Scroll::MoveBy(float way) {
  const bool is_beyond = Inside(_position) != _position;
  _position += is_beyond ? way / 2 : way;
  const Seconds time = std::max(Clock::Current().DeltaTime(), ShortestFrame);
  _speed = Lerp(_speed, way / static_cast<float>(time.count()), 0.4f);
}

void Scroll::Throw() {
  _is_held = false;
  constexpr float Longest = 1;
  constexpr float FirstSpeed = 3;  // of the ease, compared to its average speed

  if (Inside(_position) != _position) return GlideTo(_position, Seconds{0.3});
  const float way = Inside(_position + _speed * Longest / FirstSpeed) - _position;
  if (way != 0) GlideTo(_position + way, Seconds{FirstSpeed * way / _speed});
}

void Scroll::GlideTo(float position, Seconds duration) {
  Stop();
  const float goal = Inside(position);
  _glide = Tween::Value(_position, goal, duration,
                        [this, goal](float now) {
                          _position = now;
                          _area->SetMoving(std::abs(goal - now) > NearlyThere);
                        })
               .SetEase(Ease::OutCubic)
               .LinkTo(*this);
}

void Scroll::Stop() {
  _glide.Kill();
  _area->SetMoving(false);
}

}  // namespace Engine
