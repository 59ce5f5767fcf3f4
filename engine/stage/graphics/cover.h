#pragma once

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// Makes its object just large enough to cover the parent, whatever shape that has. The object
/// keeps the proportions that it begins with.
class Cover final : public Component {
 protected:
  void OnCreate() override;
  void OnLayout() override;

 private:
  Vector2 _proportions;
};

}  // namespace Engine
