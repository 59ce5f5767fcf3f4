#pragma once

#include <vector>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "game/board/view/board_animation_controller.h"

namespace Glintara::Views::Game {

/// For developers: writes on every tile which kind of item the model has there, as a number.
class BoardDebugger final : public Engine::Component {
 protected:
  void Bind(Engine::Fields& fields) override;
  void OnUpdate() override;

 private:
  Engine::Template _text;
  Engine::Ref<BoardAnimationController> _board;
  std::vector<Engine::Ref<Engine::Text>> _texts;  // by tile
};

}  // namespace Glintara::Views::Game
