#pragma once

/// What players have done or seen, and needn't do or see again. `ShowFirstStreak` and the like only
/// remember that it was shown.
namespace Glintara::FirstTimeConfig {

bool IsTutorialComplete();
void CompleteTutorial();

bool IsFirstStreakShown();
void ShowFirstStreak();

// The hints that show how to tap a booster. They appear until they are switched off.

bool ShowTapAnimationForAttackBooster();
void DisableShowTapAnimationForAttackBooster();
bool ShowTapAnimationForScoreBooster();
void DisableShowTapAnimationForScoreBooster();

/// The lobby before the first match.
bool IsFirstTimeLobbyShown();
void ShowFirstTimeLobby();

/// The first book of the player's journey.
bool IsFirstBookAnimationShown();
void ShowFirstBookAnimation();

/// All of that is behind the player.
void CompleteAll();

/// Half of the players begin with a scripted match, the others with a guided one.
bool IsFirstGroup();

}  // namespace Glintara::FirstTimeConfig
