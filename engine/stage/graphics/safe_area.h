#pragma once

#include "engine/stage/objects/component.h"

namespace Engine {

/// Keeps its object, a child of a canvas, within what no notch and no rounded corner covers.
class SafeArea final : public Component {
 protected:
  void OnLayout() override;
};

}  // namespace Engine
