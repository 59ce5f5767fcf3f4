#pragma once

#include "engine/stage/objects/component.h"
#include "engine/stage/objects/template.h"
#include "game/board/view/grid_builder.h"
#include "game/match3/tiles/board.h"

namespace Glintara::Views::Game {

/// Shows a few tiles of the board once more, over whatever veils the others.
class BrightTiles final : public Engine::Component {
 public:
  void Show(Core::Match3::TileSet tiles, const Core::Match3::Board& board, const GridBuilder& grid);

 protected:
  void OnDisable() override;

 private:
  Engine::Template _tile = Child("Tile");
};

}  // namespace Glintara::Views::Game
