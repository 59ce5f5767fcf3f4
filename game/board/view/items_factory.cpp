#include "game/board/view/items_factory.h"

#include <vector>

#include "engine/stage/objects/layout_tag.h"
#include "game/match3/tiles/board_grid.h"

namespace Glintara::Views::Game {

using namespace Engine;

const LayoutTag<ItemsFactory> Tag("ItemsFactory");

void ItemsFactory::OnCreate() {
  // A few more items than tiles: some old ones still move when new ones come in.
  _pool.emplace(_item, Owner(), Core::Match3::MatchGrid.TileCount() + 8);
  // One of each colour, so that their pictures are made before the board is seen.
  std::vector<Item*> stones;
  for (const auto color : Core::Match3::Colors) {
    stones.push_back(&_pool->Take());
    stones.back()->SetItemType(color);
  }
  for (Item* stone : stones) _pool->Return(*stone);
}

Item& ItemsFactory::Get(Core::Match3::EItemType item_type, Vector2 position) {
  Item& item = _pool->Take();
  item.SetItemType(item_type);
  item.Owner().SetPosition(position);
  item.Owner().SetActive(true);
  return item;
}

}  // namespace Glintara::Views::Game
