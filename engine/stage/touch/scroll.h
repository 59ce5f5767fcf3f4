#pragma once

#include "engine/stage/touch/touch_area.h"
#include "engine/stage/tweens/tween.h"

namespace Engine {

/// A window onto a child that may be higher: a finger drags that up and down, and can throw it.
///
///     <Scroll size="800 900"><Column name="Content">...</Column></Scroll>
class Scroll final : public Component {
 public:
  explicit Scroll(Ref<Object> content = nullptr) : _content(content) {}

  /// How much of the child lies above the window, and how much can.
  float Position() const { return _position; }
  float LastPosition() const;

  // These move the child to a position, or as far as it goes. They work from `OnStart` on.

  void GlideTo(float position) { GlideTo(position, Seconds{0.4}); }
  void JumpTo(float position);

 protected:
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnLayout() override;

 private:
  void Follow(const Touch& touch);
  void MoveBy(float way);
  void Throw();
  void GlideTo(float position, Seconds duration);
  void Stop();
  /// The nearest position between the first and the last.
  float Inside(float position) const;

  Ref<Object> _content;
  Ref<TouchArea> _area;
  float _position = 0;
  bool _is_held = false;
  float _finger = 0;  // where it was last, in units
  float _speed = 0;   // in units a second
  Tween _glide;
};

}  // namespace Engine
