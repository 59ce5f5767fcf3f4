#pragma once

#include "core/signals/signal.h"
#include "game/match3/moves/booster_type.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Config {

using Core::Match3::EBoosterType;
using Core::Match3::EItemType;
using Pennoro::Core::Signals::Signal;

/// There is a rival.
struct MatchFoundSignal : Signal<> {};

/// The points of a move have arrived; with true, they are the player's own.
struct ScoreAnimationCompleteSignal : Signal<bool> {};
/// Stones of this kind have arrived at their meter; with true, at the player's own.
struct BoosterFillAnimationCompleteSignal : Signal<EItemType, bool> {};

// What the player wants.

struct BoosterButtonClickSignal : Signal<EBoosterType> {};
/// Not to aim the booster at a tile after all.
struct CancelBoosterUseSignal : Signal<> {};
struct SkipAttackSignal : Signal<> {};
struct LeaveTableSignal : Signal<> {};

/// The match's menu has gone, and the feedback that was opened from it has to go, too.
struct CloseFeedbackPopupSignal : Signal<> {};

}  // namespace Glintara::Config
