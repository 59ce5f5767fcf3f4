#include "game/session/move_advice.h"

#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;

const LayoutTag<MoveAdvice> Tag("MoveAdvice");

void MoveAdvice::Show(const std::string& text, TileSet tiles, const Board& board,
                      const GridBuilder& grid) {
  _tiles->Show(tiles, board, grid);
  // The words stand below the hand. Under the lowest row there is no room, so they stand above it.
  constexpr float ToLowest = 520;
  constexpr float ToHighest = 270;
  const bool has_room = tiles.Lowest() >= MatchGrid.ColumnCount;
  const float lowest = _tiles->Owner().Children().front()->AnchoredPosition().y;
  const float highest = _tiles->Owner().Children().back()->AnchoredPosition().y;
  _guide->SetAnchoredPosition({0, has_room ? lowest - ToLowest : highest + ToHighest});
  _text->SetKey(text);
  Owner().SetActive(true);
}

}  // namespace Glintara::Views::Game
