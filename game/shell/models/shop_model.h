#pragma once

#include "engine/runtime/current.h"

namespace Glintara::Data {

/// Whether the shop has a sale. The shop changes its look the next time it is opened.
struct ShopModel {
  bool HasSale = false;

  static const ShopModel& Current() { return *Engine::current<ShopModel>; }

 private:
  Engine::MakeCurrent<ShopModel> _current{*this};
};

}  // namespace Glintara::Data
