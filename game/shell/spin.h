#pragma once

#include "engine/stage/objects/component.h"

namespace Glintara {

/// Turns its object at an even speed, while the player has to wait.
class Spin final : public Engine::Component {
 protected:
  void OnEnable() override;
};

}  // namespace Glintara
