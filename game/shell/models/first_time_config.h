#pragma once

namespace Glintara {
enum class FirstTime {
  Tutorial,
  Streak,
  AttackBoosterTap,
  ScoreBoosterTap,
  Lobby,  // the one before the first match
  Book    // the first of the player's journey
};
}

/// What players have done or seen, and needn't do or see again.
namespace Glintara::FirstTimeConfig {

bool IsDone(FirstTime what);
void SetDone(FirstTime what);
/// Whoever signs in next has all of that behind them.
void CompleteAllForNext();
/// For whoever has just signed in. What earlier versions have stored for the device is theirs, too.
void TakeOver();

bool IsTutorialComplete();
void CompleteTutorial();

/// Half of the players begin with a scripted match, the others with a guided one.
bool IsFirstGroup();

}  // namespace Glintara::FirstTimeConfig
