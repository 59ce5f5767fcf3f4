/*
 * Remembers one-time steps as the number 1 under a text key, in the preferences of the signed-in
 * player. The device's own preferences serve as a handover: `CompleteAllForNext` writes there, and
 * `TakeOver` moves the marks to whoever signs in.
 */
#include "game/shell/models/first_time_config.h"

#include <array>

#include "core/files/preferences.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::FirstTimeConfig {

using Data::PlayerPreferences;
using Qorvel::Core::Util::Preferences;

namespace {

/// In the order of `FirstTime`.
constexpr std::array Keys{"TutorialKey",
                          "FirstStreakKey",
                          "ShowTapAnimationForAttackBooster",
                          "ShowTapAnimationForScoreBoosterPrefKey",
                          "FirstTimeLobbyKey",
                          "FirstBookAnimationKey"};

}  // namespace

// Any stored number other than 1 counts as not done.
bool IsDone(FirstTime what) {
  return PlayerPreferences::Current().GetInt(Keys.at(static_cast<std::size_t>(what))) == 1;
}

void SetDone(FirstTime what) {
  PlayerPreferences::Current().SetInt(Keys.at(static_cast<std::size_t>(what)), 1);
}

void CompleteAllForNext() {
  for (const char* key : Keys) Preferences().SetInt(key, 1);
}

void TakeOver() {
  Preferences device;
  for (const char* key : Keys) {
    if (device.GetInt(key) == 1) PlayerPreferences::Current().SetInt(key, 1);
    // Deleted even if it wasn't 1, so that the next player to sign in on this device doesn't
    // inherit it.
    device.DeleteKey(key);
  }
}

bool IsTutorialComplete() {
  return IsDone(FirstTime::Tutorial);
}

void CompleteTutorial() {
  SetDone(FirstTime::Tutorial);
  Preferences().Save();  // nobody has to learn it again after a crash
}

bool IsFirstGroup() {
  return Data::UserDataModel::Current().ABTestGroup() % 2 == 0;
}

}  // namespace Glintara::FirstTimeConfig
