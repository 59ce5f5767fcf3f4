#pragma once

#include <string>

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "game/duel/game_manager.h"

namespace Glintara::Views::Game {

/// Shows the two players of the match. They appear as equals, then the winner is crowned.
class MatchResult final : public Engine::Component {
 public:
  void Enter(const Data::GameManager& match);
  void Crown();

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  struct Player {
    void Enter(const std::string& who, int points);
    void TakePlace();

    Engine::Ref<Engine::Object> object;
    Engine::Vector2 place;
    Engine::Ref<Engine::Text> name;
    Engine::Ref<Engine::Text> score;
  };

  void RainConfetti();

  Player _winner;
  Engine::Ref<Engine::CanvasGroup> _light;  // behind the winner
  Engine::Ref<Engine::Object> _crown;
  Player _loser;
  Engine::Ref<Engine::Image> _ring;  // the loser's
  Engine::Ref<Engine::Image> _avatar;
  Engine::Ref<Engine::Object> _banner;
  Engine::Ref<Engine::Text> _words;
  Engine::Ref<Engine::Particles> _confetti;  // only when the player has won
};

}  // namespace Glintara::Views::Game
