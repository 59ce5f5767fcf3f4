#pragma once

#include "engine/stage/geometry/color.h"
#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// The part of the world that is on the screen.
struct View {
  Vector2 center;
  /// What fits in at least, in units of the world. A screen of another shape shows more.
  Vector2 shows{10.8f, 19.2f};
  /// The colour where nothing is drawn.
  Color background{0, 0, 0};

  /// How many pixels one unit of the world has.
  float Density(Vector2 screen) const;
  /// From the world to the pixels of a screen, counted from its upper left.
  Affine ToPixels(Vector2 screen) const;
};

/// Shows the world around its object, without perspective.
class Camera final : public Component {
 public:
  /// The view of the camera that was enabled last.
  static View MainView();

  View GetView() const;
  /// What it shows at a pixel, which is counted from the lower left of the screen, as touches are.
  Vector2 ToWorld(Vector2 pixel) const;

  void SetShows(Vector2 size) { _shows = size; }

 protected:
  /// `shows` and `background`.
  void Bind(Fields& fields) override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  Vector2 _shows = View().shows;
  Color _background = View().background;
};

}  // namespace Engine
