#pragma once

#include "engine/runtime/clock.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"

namespace Glintara::Views::Game {

/// The bar that says whose turn it is, and how much of its time is left.
class TurnTimerController final : public Engine::Component {
 public:
  void SetTime(bool is_my_turn, bool is_attack_turn, Engine::Seconds left, Engine::Seconds of);

 private:
  void MoveGlow(float part, bool is_my_turn);

  Engine::Ref<Engine::Image> _fill = Child("Fill");
  Engine::Ref<Engine::Image> _glow = Child("Glow");  // at the moving end of the bar
  Engine::Ref<Engine::Text> _label = Child("Label");
  Engine::Ref<Engine::Text> _seconds = Child("Seconds");
  int _shown_seconds = -1;
  const char* _shown_turn = nullptr;
};

}  // namespace Glintara::Views::Game
