#pragma once

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/objects/component.h"

namespace Engine {

/// Makes its object just large enough to cover the parent, whatever shape that has. With
/// `whole="true"` it becomes as large as fits in. The object keeps the proportions that it begins
/// with.
class Cover final : public Component {
 protected:
  void Bind(Fields& fields) override;
  void OnCreate() override;
  void OnLayout() override;

 private:
  Vector2 _proportions;
  bool _is_whole = false;
};

}  // namespace Engine
