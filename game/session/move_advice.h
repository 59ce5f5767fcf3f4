#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/ref.h"
#include "game/session/bright_tiles.h"

namespace Glintara::Views::Game {

/// Veils everything but a few tiles, and a bird says what can be done with them.
class MoveAdvice final : public Engine::Component {
 public:
  /// `text` is the key of the words.
  void Show(const std::string& text, Core::Match3::TileSet tiles, const Core::Match3::Board& board,
            const GridBuilder& grid);
  void Hide() { Owner().SetActive(false); }

 private:
  Engine::Ref<BrightTiles> _tiles = Child("Tiles");
  Engine::Ref<Engine::Object> _guide = Child("Guide");
  Engine::Ref<Engine::Text> _text = Child("Text");
};

}  // namespace Glintara::Views::Game
