#pragma once

#include "engine/runtime/current.h"

namespace Glintara::Data {

/// Whether the shop has a sale, and looks like it from the next time on that players see it.
struct ShopModel {
  bool HasSale = false;

  static const ShopModel& Current() { return *Engine::current<ShopModel>; }

 private:
  Engine::MakeCurrent<ShopModel> _current{*this};
};

}  // namespace Glintara::Data
