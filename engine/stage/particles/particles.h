#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/particles/particle.h"
#include "engine/stage/particles/particle_style.h"

namespace Engine {

/// Pictures that live for a moment: bursts, streams, and flights to a target. They run in game
/// time, lie where this component does among everything that is drawn, and end with it.
///
///     _effects->Emit(stone, {.picture = "fx_ring", .life = 0.25s, .fade = 0.2s, .size = 60,
///                            .end_size = 190});
///
/// Places are given in the world, as `Object::Position` has them. A layout names the pictures that
/// will be needed, so that the first blast doesn't have to wait for them:
/// `<Particles pictures="fx_ring fx_spark"/>`.
class Particles final : public Graphic {
 public:
  Particles() { SetTouchable(false); }

  void Emit(Vector2 place, const ParticleStyle& style);
  /// Each particle is born where `source` is by then, and none once that is gone or hidden.
  void Emit(const Object& source, const ParticleStyle& style);

  /// The particles follow the target wherever it goes, and `on_arrival` is called for each that has
  /// reached it. A target that is gone is reached where it was last.
  void Fly(Vector2 place, const Object& target, const ParticleStyle& style,
           std::function<void()> on_arrival = {});

  void Draw(const Brush& brush) override;

 protected:
  void Bind(Fields& fields) override;
  void OnUpdate() override;

 private:
  struct Stream {
    ParticleStyle style;
    Particle::Look look{style};  // the names in `style` may be gone when a later one is born
    Vector2 place;
    std::optional<Ref<const Object>> source;
    std::optional<Particle::Target> target;
    Seconds age{0};
    int born = 0;
  };

  void Start(Stream stream);
  /// Makes the particles that are due, and says whether there are more to come.
  bool Flow(Stream& stream, Seconds passed);
  Affine FromWorld() const;
  /// The length that a unit of a picture has here.
  float PictureUnit() const;

  /// Pictures that have to be ready before the first particle needs them.
  std::vector<std::shared_ptr<Picture>> _pictures;
  std::vector<Stream> _streams;
  std::vector<Particle> _particles;
};

}  // namespace Engine
