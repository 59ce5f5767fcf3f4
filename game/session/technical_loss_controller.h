#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/tween.h"

namespace Glintara::Views::Game {

/// The rival has lost the connection in their turn. Counts down to the moment in which that costs
/// them the match.
class TechnicalLossController final : public Engine::Component {
 public:
  void Show(Engine::Seconds time);
  void Hide();

 private:
  void ShowTime(Engine::Seconds left);

  Engine::Ref<Engine::Image> _fill = Child("Fill");
  Engine::Ref<Engine::Text> _text = Child("Time");
  int _shown_seconds = -1;
  Engine::Handle _countdown;
  Engine::Handle _fading;
};

}  // namespace Glintara::Views::Game
