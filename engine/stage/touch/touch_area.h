#pragma once

#include <functional>
#include <optional>

#include "engine/runtime/listeners.h"
#include "engine/stage/graphics/graphic.h"
#include "engine/stage/touch/touch.h"

namespace Engine {

/// A rectangle that fingers are felt in. A finger belongs to the topmost area that it began on, for
/// as long as it is down and wherever it goes; what lies in an area's object, like the text of a
/// button, belongs to that area.
///
///     UntilDisabled() += _area->OnTouch([this](const Touch& touch) { Follow(touch); });
///
/// One with `drag="horizontal"` or `drag="vertical"` leaves touches to the areas in it. It takes
/// the finger away from them as soon as that is dragged its way, and hears of it from then on.
class TouchArea final : public Graphic {
 public:
  enum class Drag { None, Horizontal, Vertical };

  explicit TouchArea(Drag drag = Drag::None);

  /// The area that a finger at this pixel touches, or null.
  static TouchArea* At(Vector2 pixel);

  /// Every frame while a finger is down: `Began` comes first, `Ended` or `Cancelled` last. Of
  /// several fingers it knows the first.
  Handle OnTouch(std::function<void(const Touch&)> action) {
    return _touched.Add(std::move(action));
  }

  /// While it moves by itself, a finger stops it, and touches nothing in it.
  void SetMoving(bool is_moving) { _is_moving = is_moving; }

  void Draw(const Brush&) override {}

 protected:
  void Bind(Fields& fields) override;
  void OnDisable() override;

 private:
  friend class TouchOwners;

  bool IsDraggedBy(Vector2 way) const;
  void Hear(const Touch& touch);

  Drag _drag;
  bool _is_moving = false;
  std::optional<Touch> _finger;
  Listeners<const Touch&> _touched;
};

}  // namespace Engine
