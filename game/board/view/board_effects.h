#pragma once

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/particles/particles.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// What flashes by above the items. An effect outlives whatever has shown it.
class BoardEffects final : public Engine::Component {
 public:
  /// What a stone leaves behind.
  void ShowBlast(Engine::Vector2 place, Core::Match3::EItemType stone);
  /// A power-up has been made.
  void ShowMerge(Engine::Vector2 place);
  /// Reaches as far as `size`, in units of the pictures.
  void ShowExplosion(Engine::Vector2 place, float size);
  void ShowCrash(Engine::Vector2 place, Core::Match3::EObstacleType obstacle);

  /// Light that crosses a stone.
  void ShowGlint(Engine::Vector2 place);

  /// For effects that only one animation has.
  Engine::Particles& Above() { return *_above; }

 protected:
  void Bind(Engine::Fields& fields) override;

 private:
  Engine::Ref<Engine::Particles> _above;
};

}  // namespace Glintara::Views::Game
