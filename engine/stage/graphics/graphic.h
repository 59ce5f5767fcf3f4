#pragma once

#include <optional>

#include "engine/stage/geometry/color.h"
#include "engine/stage/graphics/sorting.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/pixels/painter.h"

namespace Engine {

/// What a graphic draws with.
struct Brush {
  Painter& painter;
  /// From the space of the graphic's object to pixels.
  Affine to_screen;
  /// How many pixels a unit of that space has: what pictures and characters are made for.
  float density;
  Color color;
};

/// A component that shows something.
class Graphic : public Component {
 public:
  Color GetColor() const { return _color; }
  void SetColor(Color color) { _color = color; }
  float Alpha() const { return _color.alpha; }
  void SetAlpha(float alpha) { _color.alpha = alpha; }

  /// A place of its own among everything that is drawn, in place of that of its canvas.
  const std::optional<Sorting>& GetSorting() const { return _sorting; }
  void SetSorting(std::optional<Sorting> sorting) { _sorting = sorting; }

  /// Whether it keeps touches from what lies below it.
  bool IsTouchable() const { return _is_touchable; }
  void SetTouchable(bool is_touchable) { _is_touchable = is_touchable; }

  /// What it covers, in the space of its object.
  virtual Rect Bounds() const { return Owner().Area(); }
  virtual void Draw(const Brush& brush) = 0;

 protected:
  /// `color`, `touchable`, `layer` and `order`.
  void Bind(Fields& fields) override;

 private:
  Color _color;
  std::optional<Sorting> _sorting;
  bool _is_touchable = true;
};

}  // namespace Engine
