#pragma once

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// Keeps its object, a child of a canvas, within what no notch and no rounded corner covers.
/// `across="false"` or `upright="false"` leaves the whole screen in this direction.
class SafeArea final : public Component {
 protected:
  void Bind(Fields& fields) override;
  void OnLayout() override;

 private:
  bool _conforms_x = true;
  bool _conforms_y = true;
  /// Tells the console of each new area.
  bool _is_logging = false;
  Rect _last_area;
};

}  // namespace Engine
