#pragma once

/// What players have done or seen, and needn't do or see again.
namespace Glintara::FirstTimeConfig {

bool IsTutorialComplete();
void CompleteTutorial();

bool IsFirstStreakShown();
void ShowFirstStreak();

/// Half of the players begin with a scripted match, the others with a guided one.
bool IsFirstGroup();

}  // namespace Glintara::FirstTimeConfig
