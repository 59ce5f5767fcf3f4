#pragma once

#include <vector>

#include "engine/runtime/clock.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/graphics/graphic.h"

namespace Glintara::Views::Game {

/// Bolts that flicker between two places of the world for a moment.
class Lightnings final : public Engine::Graphic {
 public:
  struct Bolt {
    Engine::Vector2 from;
    Engine::Vector2 to;
    float thickness = 96;  // in units of the pictures
    /// How long a bolt takes to reach its end.
    Engine::Seconds growth{0.1};
    Engine::Ease pace = Engine::Ease::Linear;
    Engine::Seconds life{0.7};
  };

  void Strike(const Bolt& bolt) { _flying.push_back({bolt}); }

  void Draw(const Engine::Brush& brush) override;

 protected:
  void OnUpdate() override;

 private:
  struct Flying {
    Bolt bolt;
    Engine::Seconds age{0};
  };

  std::vector<Flying> _flying;
};

}  // namespace Glintara::Views::Game
