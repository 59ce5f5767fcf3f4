/*
 * Computes the flight and the look of one particle from its age. What is left to chance is drawn
 * once in the constructor; after that the place follows from the part of its life that has passed,
 * and nothing is added up from frame to frame. A target is the exception, as its place is brought
 * up to date whenever time advances. Drawing puts the trail behind the picture and fades both.
 */
#include "engine/stage/particles/particle.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/runtime/console.h"
#include "engine/runtime/random.h"
#include "engine/stage/graphics/drawing.h"

namespace Engine {

namespace {

float Chance() {
  return static_cast<float>(Random::ForLooks().Unit());
}

float AnyOf(const Range& range) {
  return Lerp(range.from, range.to, Chance());
}

}  // namespace

Particle::Look::Look(const ParticleStyle& style)
    : picture(Drawing::GetPicture(style.picture)),
      trail(Drawing::GetPicture(style.trail.picture)) {}

// Once the object is gone `place` stays as it was, so the flight still has an end to reach.
void Particle::Target::Follow(const Affine& from_world) {
  if (const Object* seen = object.Get()) place = from_world * seen->Position();
}

// The random offset runs from minus half to plus half of `area`, so `place` is the middle of the
// rectangle. `_end_size` falls back on `_size`, which therefore has to be declared before it.
Particle::Particle(const ParticleStyle& style, const Look& look, int number, Vector2 place,
                   float unit, const std::optional<Target>& target)
    : _style(style),
      _look(look),
      _unit(unit),
      _target(target),
      _start(place + style.area * Vector2{Chance() - 0.5f, Chance() - 0.5f} * unit),
      _sway(AnyOf({-style.sway, style.sway})),
      _size(AnyOf(style.size)),
      _end_size(style.end_size ? AnyOf(*style.end_size) : _size),
      _angle(AnyOf(style.angle)),
      _turn(AnyOf(style.turn)) {
  // Each particle has its own part of all directions, so that no side stays empty.
  const float part = (static_cast<float>(number) + Chance()) / static_cast<float>(style.count);
  // With a count of 4 and directions from 0 to 360, number 1 has a part between 0.25 and 0.5 and
  // leaves at 90 to 180 degrees.
  const float degrees = Lerp(style.direction.from, style.direction.to, part);
  _way = Affine::Make({}, degrees, {1, 1}).x_axis * AnyOf(style.distance);
}

void Particle::Advance(Seconds passed, const Affine& from_world) {
  _age += passed;
  if (_target) _target->Follow(from_world);
}

void Particle::Arrive() {
  // The function is taken out before it runs, so a second call finds nothing, and it doesn't
  // depend on this particle staying in place while it starts others.
  if (_target && _target->on_arrival) RunGuarded(std::exchange(_target->on_arrival, {}));
}

Vector2 Particle::PlaceAt(float part) const {
  constexpr float SwingsPerSecond = 0.8f;
  // A life of 2.5 seconds has 0.8 * 2.5 = 2 full swings, whatever the frame rate.
  const float swings = SwingsPerSecond * part * static_cast<float>(_style.life.count());
  Vector2 away = _way * _style.pace(part);
  // The sine is 0 at both ends of the life and 1 half-way, where the whole detour shows.
  away += _style.detour * std::sin(std::numbers::pi_v<float> * part);
  away.x += _sway * std::sin(2 * std::numbers::pi_v<float> * swings);
  away.y -= _style.fall * part * part;
  const Vector2 place = _start + away * _unit;
  // The target's place is already in this space, so it isn't scaled by `_unit`; an approach of 1
  // is the target itself.
  return _target ? Lerp(place, _target->place, _style.approach(part)) : place;
}

void Particle::Draw(const Brush& brush) const {
  // A life of zero is over at once and takes the 1, so it is never divided by.
  const float part = IsOver() ? 1 : static_cast<float>(_age / _style.life);
  Color color = brush.color;
  // With a fade of 0.2 seconds, a particle that has 0.1 left is drawn at half its alpha.
  if (const Seconds left = _style.life - _age; left < _style.fade) {
    color.alpha *= std::max(static_cast<float>(left / _style.fade), 0.0f);
  }
  if (_look.trail) DrawTrail(brush, part, color * _style.trail.color);
  if (!_look.picture) return;

  const Vector2 drawn = _look.picture->Size();
  const float length = Lerp(_size, _end_size, _style.growth(part)) * _unit;
  // Scales by the longer side: a picture of 200 by 100 at length 64 becomes 64 by 32.
  const Vector2 size = drawn * (length / std::max(drawn.x, drawn.y));
  // Runs from 1 through 0 to -1, where the picture is mirrored; one flip is half a turn of the
  // coin.
  const float width = std::cos(std::numbers::pi_v<float> * _style.flips * part);
  const Affine place = Affine::Make(PlaceAt(part), _angle + _turn * part, {width, 1});
  // The picture is rasterised at its own size, whatever that of the particle is: so it happens once
  // for all particles.
  brush.painter.Draw(_look.picture->At(brush.density * _unit), {size * -0.5f, size},
                     brush.to_screen * place, color * _style.color);
}

void Particle::DrawTrail(const Brush& brush, float part, Color color) const {
  constexpr float Moment = 0.02f;
  const Vector2 head = PlaceAt(part);
  const Vector2 step = head - PlaceAt(std::max(part - Moment, 0.0f));
  // At birth there is no step yet, and so no direction; dividing by its length would fail.
  if (step == Vector2()) return;

  const Vector2 ahead = step / step.Length();
  // Held to the distance from the start, so a young particle's trail doesn't reach back beyond its
  // birthplace.
  const float length = std::min(_style.trail.length * _unit, (head - _start).Length());
  const Vector2 size = _look.trail->Size() * (length / _look.trail->Size().x);
  // The rectangle ends at x = 0, which puts the picture's right end on the particle, with its x
  // axis along the flight.
  brush.painter.Draw(_look.trail->At(brush.density * _unit), {{-size.x, size.y * -0.5f}, size},
                     brush.to_screen * Affine{ahead, {-ahead.y, ahead.x}, head}, color);
}

}  // namespace Engine
