#pragma once

#include <array>
#include <map>

#include "engine/stage/graphics/sprite.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/pool.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/objects/template.h"
#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Views::Game {

/// The ice and the ivy that lie on tiles. A mine isn't seen before it explodes.
class ObstaclesController final : public Engine::Component {
 public:
  /// Replaces the obstacle that the tile shows.
  void Show(Core::Match3::EObstacleType obstacle, int tile, Engine::Vector2 position);
  void Hide(int tile);

 protected:
  void OnCreate() override;

 private:
  struct Overlay {
    Engine::Ref<Engine::Sprite> Picture;
    Core::Match3::EObstacleType Obstacle = Core::Match3::EObstacleType::None;
  };

  Engine::Template _ice = Child("Ice");
  Engine::Template _ivy = Child("Ivy");
  std::map<Core::Match3::EObstacleType, Engine::Pool<Engine::Sprite>> _pools;
  std::array<Overlay, Core::Match3::MatchGrid.TileCount()> _overlays;
};

}  // namespace Glintara::Views::Game
