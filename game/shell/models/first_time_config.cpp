#include "game/shell/models/first_time_config.h"

#include "engine/storage/key_value_store.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::FirstTimeConfig {

namespace {

constexpr auto TutorialPrefKey = "TutorialKey";
constexpr auto FirstStreakKey = "FirstStreakKey";

bool IsDone(const char* key) {
  return Engine::KeyValueStore::Current().GetInt(key) == 1;
}

void SetDone(const char* key) {
  Engine::KeyValueStore::Current().SetInt(key, 1);
}

}  // namespace

bool IsTutorialComplete() {
  return IsDone(TutorialPrefKey);
}

void CompleteTutorial() {
  SetDone(TutorialPrefKey);
}

bool IsFirstStreakShown() {
  return IsDone(FirstStreakKey);
}

void ShowFirstStreak() {
  SetDone(FirstStreakKey);
}

bool IsFirstGroup() {
  return Data::UserDataModel::Current().ABTestGroup() % 2 == 0;
}

}  // namespace Glintara::FirstTimeConfig
