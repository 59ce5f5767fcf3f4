/*
 * Declares the banner that announces news over the board, with its picture, its text and, if
 * wanted, the rounds.
 */
#pragma once

#include <string>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "game/session/rounds_controller.h"

namespace Glintara::Views::Game {

/// Shows large letters over the board for a moment.
class MatchBanner final : public Engine::Component {
 public:
  struct Look {
    std::string Picture;
    std::string Text;  // the key of the text
    // Includes the time for fading in and out.
    Engine::Seconds Duration{1.5};
    bool ShowsRounds = false;
  };

  // If the look shows rounds, call ShowRound first, as the mark is set on the round that is
  // current then. Await the task to go on after the banner has gone.
  Engine::Task<> Show(Look look);
  void ShowRound(int current, int total) { _rounds->Show(current, total); }

 private:
  void MarkRound();

  Engine::Ref<Engine::Image> _banner = Child("Banner");
  Engine::Ref<Engine::Text> _text = Child("Banner/Text");
  Engine::Ref<RoundsController> _rounds = Child("RoundsPanel/Rounds");
  Engine::Ref<Engine::Object> _rounds_panel = Child("RoundsPanel");
  Engine::Ref<Engine::Particles> _mark = Child("RoundsPanel/Mark");
};

}  // namespace Glintara::Views::Game
