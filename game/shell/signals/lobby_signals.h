#pragma once

#include "core/signals/signal.h"
#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Config {

using Core::Match3::EBoosterType;
using Pennoro::Core::Signals::Signal;

/// All that the lobby had to show first has been seen, and the player can play.
struct LobbyTasksCompleteSignal : Signal<> {};

/// The book of a new episode has come to the table.
struct ShowBookTransitionCompleteSignal : Signal<> {};

/// In their order from left to right.
enum class LobbyPage { Shop, Boosters, Play, League, Friends };

/// Asks for this page.
struct LobbyPageChangeStartSignal : Signal<LobbyPage> {};
/// The lobby has turned to this page, or has opened with it.
struct LobbyPageChangeCompleteSignal : Signal<LobbyPage> {};

/// The player wants to buy something, so the choice of boosters makes room for the shop.
struct BoostersToShopSignal : Signal<> {};
/// Whether boosters are being sold for coins.
struct BoosterBuyToggle : Signal<bool> {};

/// The player has chosen a booster for the next match.
struct SelectedBoosterChangeSignal : Signal<EBoosterType> {};

}  // namespace Glintara::Config
