#pragma once

#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// The part of the world that fills the screen.
struct View {
  Vector2 center;
  /// Half of its height, in units of the world.
  float size = 9.6f;
  /// What is seen where nothing is.
  Color background{0, 0, 0};

  /// From the world to the pixels of a screen, counted from its upper left.
  Affine ToPixels(Vector2 screen) const;
};

/// Shows the world around its object, without perspective.
class Camera final : public Component {
 public:
  /// Of the camera that was enabled last.
  static View MainView();

  View GetView() const;
  /// What it shows at a pixel, which is counted from the lower left of the screen, as touches are.
  Vector2 ToWorld(Vector2 pixel) const;

  float Size() const { return _size; }
  void SetSize(float size) { _size = size; }

 protected:
  /// `view-size` and `background`.
  void Bind(Fields& fields) override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  float _size = View().size;
  Color _background = View().background;
};

}  // namespace Engine
