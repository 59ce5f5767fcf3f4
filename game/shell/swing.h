#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/objects/component.h"

namespace Glintara {

/// Swings its object to and fro, like a stone on a string.
class Swing final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  float _angle = 5;
  Engine::Seconds _period{3};
};

}  // namespace Glintara
