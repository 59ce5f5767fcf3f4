/*
 * Makes each change in the array of views and in the board model within one call, so that the two
 * stay in step.
 */
#include "game/board/view/items_registry.h"

#include <utility>

namespace Glintara::Views::Game {

void ItemsRegistry::SetItemAtIndex(int tile, Item& item) {
  _items.at(tile) = item;
  // The model gets the type that the item has now, so `SetItemType` has to come before this call.
  _model.SetItemAtIndex(tile, item.ItemType());
}

Engine::Ref<Item> ItemsRegistry::RemoveItemByIndex(int tile) {
  _model.RemoveItemAtIndex(tile);
  return std::exchange(_items.at(tile), nullptr);
}

void ItemsRegistry::SwapItems(int tile1, int tile2) {
  std::swap(_items.at(tile1), _items.at(tile2));
  _model.SwipeItems(tile1, tile2);
}

}  // namespace Glintara::Views::Game
