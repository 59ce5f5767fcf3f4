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
/// All of that is behind everybody who plays on this device. Earlier versions didn't tell players
/// apart either.
void CompleteAll();

bool IsTutorialComplete();
void CompleteTutorial();

/// Half of the players begin with a scripted match, the others with a guided one.
bool IsFirstGroup();

}  // namespace Glintara::FirstTimeConfig
