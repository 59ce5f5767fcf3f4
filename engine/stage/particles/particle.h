#pragma once

#include <functional>
#include <optional>

#include "engine/stage/graphics/graphic.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particle_style.h"
#include "engine/stage/pixels/picture.h"

namespace Engine {

/// One picture on its way. Places are in the space of the `Particles` that it belongs to.
class Particle {
 public:
  /// The pictures that a style names.
  struct Look {
    explicit Look(const ParticleStyle& style);
    std::shared_ptr<Picture> picture;
    std::shared_ptr<Picture> trail;
  };

  /// Where a flight leads, and who hears of its end.
  struct Target {
    void Follow(const Affine& from_world);

    Ref<const Object> object;
    Vector2 place;  // of the object, or where it was last seen
    std::function<void()> on_arrival;
  };

  /// One of those that a style makes, by its number; `unit` is the length of a picture's unit.
  Particle(const ParticleStyle& style, const Look& look, int number, Vector2 place, float unit,
           const std::optional<Target>& target);

  void Advance(Seconds passed, const Affine& from_world);
  bool IsOver() const { return _age >= _style.life; }
  /// Reports the arrival at the target, only once.
  void Arrive();

  void Draw(const Brush& brush) const;

 private:
  // `part` of its life runs from 0 to 1.
  Vector2 PlaceAt(float part) const;
  void DrawTrail(const Brush& brush, float part, Color color) const;

  ParticleStyle _style;
  Look _look;
  float _unit;
  Seconds _age{0};
  std::optional<Target> _target;

  Vector2 _start;
  Vector2 _way;
  float _sway;
  float _size;
  float _end_size;
  float _angle;
  float _turn;
};

}  // namespace Engine
