/*
 * Takes a test through one purchase: starts it, waits until the store's window is visible, taps
 * the given button and returns only when the purchase has completed and the window is gone.
 */
#pragma once

#include <string>

#include "app/served_game_fixture.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "game/meta/shop/store_system.h"
#include "game/shell/store_window.h"

namespace Glintara {

/// For tests: buys something in the store. `answer` is the button that the player taps there.
inline void Buy(ServedGame& game, const std::string& product, const char* answer,
                const std::string& price = "1.09") {
  using Qtr::Popups::PopupSystem;
  Qorvel::Payments::PurchasableItem item;
  item.ProductCode = item.ProductId = product;
  item.Adjustments["Coins"] = 500;
  item.Currency = "EUR";
  // The price must be a decimal number such as "1.09", because the parsed result is used
  // unchecked.
  item.PriceAmount = *Qorvel::Core::Util::Decimal::Parse(price);
  const Engine::TaskCompletionSource<bool> has_left;
  const auto purchase = Systems::Store::StoreSystem::Current().Purchase(item, has_left.Task());
  // Asked anew each time, since the window comes and goes while frames run. Any other popup gives
  // null here.
  const auto window = [] {
    return dynamic_cast<Views::Popup::StoreWindow*>(PopupSystem::Current().CurrentPopup().Get());
  };
  game.WaitFor([&] { return window() && window()->IsVisible(); }, "the store");
  for (int i = 0; i < 20; ++i) game.Frame();  // people need time
  Testing::Tap(*window()->Owner().Child(answer));
  game.WaitFor([&] { return purchase.IsCompleted() && !window(); }, "the end of the purchase");
}

}  // namespace Glintara
