#include "game/shell/models/first_time_config.h"

#include "core/files/preferences.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::FirstTimeConfig {

using Qorvel::Core::Util::Preferences;

namespace {

constexpr auto TutorialPrefKey = "TutorialKey";
constexpr auto FirstStreakKey = "FirstStreakKey";
constexpr auto AttackBoosterTapKey = "ShowTapAnimationForAttackBooster";
constexpr auto ScoreBoosterTapKey = "ShowTapAnimationForScoreBoosterPrefKey";
constexpr auto FirstTimeLobbyKey = "FirstTimeLobbyKey";
constexpr auto FirstBookAnimationKey = "FirstBookAnimationKey";

bool IsDone(const char* key) {
  return Preferences().GetInt(key) == 1;
}

bool IsUntouched(const char* key) {
  return Preferences().GetInt(key) == 0;
}

void SetDone(const char* key) {
  Preferences().SetInt(key, 1);
}

}  // namespace

bool IsTutorialComplete() {
  return IsDone(TutorialPrefKey);
}

void CompleteTutorial() {
  SetDone(TutorialPrefKey);
  Preferences().Save();  // nobody has to learn it again after a crash
}

bool IsFirstStreakShown() {
  return IsDone(FirstStreakKey);
}

void ShowFirstStreak() {
  SetDone(FirstStreakKey);
}

bool ShowTapAnimationForAttackBooster() {
  return IsUntouched(AttackBoosterTapKey);
}

void DisableShowTapAnimationForAttackBooster() {
  SetDone(AttackBoosterTapKey);
}

bool ShowTapAnimationForScoreBooster() {
  return IsUntouched(ScoreBoosterTapKey);
}

void DisableShowTapAnimationForScoreBooster() {
  SetDone(ScoreBoosterTapKey);
}

bool IsFirstTimeLobbyShown() {
  return IsDone(FirstTimeLobbyKey);
}

void ShowFirstTimeLobby() {
  SetDone(FirstTimeLobbyKey);
}

bool IsFirstBookAnimationShown() {
  return IsDone(FirstBookAnimationKey);
}

void ShowFirstBookAnimation() {
  SetDone(FirstBookAnimationKey);
}

void CompleteAll() {
  for (const char* key : {TutorialPrefKey, FirstStreakKey, AttackBoosterTapKey, ScoreBoosterTapKey,
                          FirstTimeLobbyKey, FirstBookAnimationKey}) {
    SetDone(key);
  }
}

bool IsFirstGroup() {
  return Data::UserDataModel::Current().ABTestGroup() % 2 == 0;
}

}  // namespace Glintara::FirstTimeConfig
