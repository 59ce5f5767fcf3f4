/*
 * Lets streams give birth to particles and moves, ends and draws those. Emitting and flying both
 * fill in a stream, and `Start` lets it flow at once, keeping it while some are still to be born.
 * In each update the particles age and arrive, the finished ones are removed, and then the streams
 * add new ones. Places come in as world places and are turned into this object's space.
 */
#include "engine/stage/particles/particles.h"

#include <algorithm>
#include <utility>

#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Engine {

const LayoutTag<Particles> Tag("Particles");

void Particles::Bind(Fields& fields) {
  Graphic::Bind(fields);
  std::vector<std::string> pictures;
  fields.Value("pictures", pictures);
  // Held here so that `Draw` can prepare them before a particle needs one.
  for (const auto& name : pictures) _pictures.push_back(Drawing::GetPicture(name));
}

void Particles::Emit(Vector2 place, const ParticleStyle& style) {
  Start({.style = style, .place = FromWorld() * place});
}

// The source is kept, not its place at this moment, so later particles are born wherever it is by
// then.
void Particles::Emit(const Object& source, const ParticleStyle& style) {
  Start({.style = style, .source = source});
}

// Each particle gets its own copy of the target, so `on_arrival` runs once for each: five times
// with a count of 5.
void Particles::Fly(Vector2 place, const Object& target, const ParticleStyle& style,
                    std::function<void()> on_arrival) {
  Start({.style = style,
         .place = FromWorld() * place,
         .target = Particle::Target{.object = target, .on_arrival = std::move(on_arrival)}});
}

void Particles::Start(Stream stream) {
  if (Flow(stream, Seconds{0})) _streams.push_back(std::move(stream));
}

bool Particles::Flow(Stream& stream, Seconds passed) {
  const Affine from_world = FromWorld();
  if (stream.source) {
    const Object* source = stream.source->Get();
    // A source that is gone or hidden ends the stream, and those not born yet are dropped.
    if (!source || !source->IsShown()) return false;
    stream.place = from_world * source->Position();
  }
  if (stream.target) stream.target->Follow(from_world);
  const float unit = PictureUnit();
  stream.age += passed;
  for (; stream.born < stream.style.count; ++stream.born) {
    // With 4 particles over 1 second, births are due at 0, 0.25, 0.5 and 0.75. If the stream's age
    // jumps to 0.6 in one frame, three are born with ages 0.6, 0.35 and 0.1, so a slow frame
    // doesn't bunch them together.
    const Seconds age = stream.age - stream.style.over * stream.born / stream.style.count;
    if (age < Seconds{0}) return true;
    _particles
        .emplace_back(stream.style, stream.look, stream.born, stream.place, unit, stream.target)
        .Advance(age, from_world);
  }
  return false;
}

Affine Particles::FromWorld() const {
  const Affine& to_world = Owner().ToWorld();
  // A flat transform has no inverse, so the identity takes its place.
  return to_world.IsFlat() ? Affine() : to_world.Inverse();  // nothing is seen then
}

float Particles::PictureUnit() const {
  return Owner().GetInParents<Canvas>() ? 1 : Sprite::PictureUnit;
}

void Particles::OnUpdate() {
  const Seconds passed = Clock::Current().DeltaTime();
  const Affine from_world = FromWorld();
  const std::size_t count = _particles.size();  // an arrival may add others
  for (std::size_t i = 0; i < count; ++i) {
    _particles[i].Advance(passed, from_world);
    if (_particles[i].IsOver()) _particles[i].Arrive();
    // An arrival may run code that ends this component, and then the rest of the update has to be
    // left.
    if (!IsAlive()) return;
  }
  const auto end = _particles.begin() + static_cast<std::ptrdiff_t>(count);
  // Looks at the first `count` alone: one that an arrival has added may be over already, but
  // hasn't reported its own arrival yet.
  _particles.erase(std::remove_if(_particles.begin(), end, std::mem_fn(&Particle::IsOver)), end);
  // Comes after the ageing, since `Flow` already gives newborn particles their age for this frame.
  std::erase_if(_streams, [&](Stream& stream) { return !Flow(stream, passed); });
}

void Particles::Draw(const Brush& brush) {
  // The result isn't used; asking for it has the pictures rasterised at this density ahead of the
  // first particle that shows them.
  for (const auto& picture : _pictures) picture->At(brush.density * PictureUnit());
  for (const Particle& particle : _particles) particle.Draw(brush);
}

}  // namespace Engine
