#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/objects/component.h"

namespace Glintara {

/// Turns its object at an even speed: `period="40"` is slow enough for rays of light.
class Spin final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  Engine::Seconds _period{1.2};
};

}  // namespace Glintara
