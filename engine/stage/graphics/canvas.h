#pragma once

#include <optional>

#include "engine/stage/graphics/camera.h"
#include "engine/stage/graphics/sorting.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Engine {

/// Lays its object over the whole screen, whatever the camera looks at, and measures it so that
/// 1080 × 1920 units always fit in. Its graphics are drawn in the order of the tree, all at the
/// place that the canvas has among everything else.
///
/// Within another canvas it fits nothing to the screen: it only gives a part of that canvas a place
/// of its own. Disabled, it hides what it holds.
class Canvas final : public Component {
 public:
  /// None for a canvas that is drawn together with the canvas around it.
  const std::optional<Sorting>& GetSorting() const { return _sorting; }
  void SetSorting(std::optional<Sorting> sorting) { _sorting = sorting; }

  /// Whether what it holds takes touches.
  bool IsTouchable() const { return _is_touchable; }
  void SetTouchable(bool is_touchable) { _is_touchable = is_touchable; }

  /// Uses this camera in place of the main one.
  void SetCamera(Ref<Camera> camera) { _camera = camera; }
  View GetView() const { return _camera ? _camera->GetView() : Camera::MainView(); }

  /// How many pixels one of its units has.
  static float Density();

 protected:
  void Bind(Fields& fields) override;
  /// What it holds has its place as soon as it is enabled.
  void OnEnable() override { OnLayout(); }
  void OnLayout() override;

 private:
  std::optional<Sorting> _sorting;
  bool _is_touchable = true;
  Ref<Camera> _camera;
};

}  // namespace Engine
