#pragma once

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Game {

/// What the player owns. It grows as the rewards of the match fly there.
class GameEndHeader final : public Engine::Component {
 public:
  void Collect(Config::EEffectType reward, const Engine::Object& from);

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  void ShowCounters();

  Engine::Ref<Engine::Text> _trophies;
  Engine::Ref<Engine::Text> _coins;
  Engine::Ref<Engine::Object> _trophy_icon;
  Engine::Ref<Engine::Object> _coin_icon;
  Engine::Ref<Engine::Particles> _flights;
};

}  // namespace Glintara::Views::Game
