#pragma once

#include <string>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "game/duel/game_manager.h"

namespace Glintara::Views::Game {

/// Shows who has won, and both players. The winner is crowned once they are there.
class ResultView final : public Engine::Component {
 public:
  void Enter(const Data::GameManager& match);
  void Crown();

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  struct Player {
    void Enter(const std::string& who, int points);

    Engine::Ref<Engine::Object> object;
    Engine::Ref<Engine::Text> name;
    Engine::Ref<Engine::Text> score;
  };

  void RainConfetti();

  Player _winner{Child("Winner"), Child("Winner/Name"), Child("Winner/Score")};
  Engine::Ref<Engine::CanvasGroup> _light = Child("Winner/Light");  // behind the winner
  Engine::Ref<Engine::Object> _crown = Child("Winner/Crown");
  Player _loser{Child("Loser"), Child("Loser/Name"), Child("Loser/Score")};
  Engine::Ref<Engine::Object> _banner = Child("Banner");
  Engine::Ref<Engine::Text> _words = Child("Banner/Words");
  Engine::Ref<Engine::Particles> _confetti;  // only when the player has won
};

}  // namespace Glintara::Views::Game
