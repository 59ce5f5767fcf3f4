#pragma once

#include <array>

#include "engine/stage/objects/ref.h"
#include "game/board/view/item.h"
#include "game/match3/tiles/board.h"

namespace Glintara::Views::Game {

/// Which item lies on which tile, on the screen and in the model alike: what changes here changes
/// in both.
class ItemsRegistry {
 public:
  explicit ItemsRegistry(Core::Match3::Board& model) : _model(model) {}

  /// Empty when no item lies there.
  Engine::Ref<Item> GetItemByIndex(int tile) const { return _items.at(tile); }
  void SetItemAtIndex(int tile, Item& item);
  /// The item can still be seen after this: the caller has to give it back to the factory.
  Engine::Ref<Item> RemoveItemByIndex(int tile);
  void SwapItems(int tile1, int tile2);

 private:
  Core::Match3::Board& _model;
  std::array<Engine::Ref<Item>, Core::Match3::MatchGrid.TileCount()> _items;
};

}  // namespace Glintara::Views::Game
