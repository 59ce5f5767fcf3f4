#pragma once

#include "engine/stage/component.h"

namespace Engine {

/// Scales its object until it covers the parent, whatever shape that has.
class Cover final : public Component {
 protected:
  void OnLayout() override;
};

}  // namespace Engine
