/*
 * Copies the tile template to the place of each given tile, with the picture of the item that lies
 * there, and destroys the copies when the component is disabled.
 */
#include "game/session/bright_tiles.h"

#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/board/view/item_look.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<BrightTiles> Tag("BrightTiles");

void BrightTiles::Show(Core::Match3::TileSet tiles, const Core::Match3::Board& board,
                       const GridBuilder& grid) {
  for (const int tile : tiles) {
    Object& shown = _tile.Make(Owner());
    shown.SetPosition(grid.GetPositionByIndex(tile));
    shown.Child("Item")->Get<Image>()->SetPicture(LookOf(board.GetItemAtIndex(tile)).Picture);
  }
}

// Show clears nothing itself, so copies stay until this runs.
void BrightTiles::OnDisable() {
  for (Object* tile : Owner().Children()) tile->Destroy();
}

}  // namespace Glintara::Views::Game
