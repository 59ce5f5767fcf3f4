/*
 * Reads and writes settings directly in the preferences, with no copy in memory, and tells
 * listeners of real changes.
 */
#include "game/shell/models/user_config_model.h"

#include "core/files/preferences.h"

namespace Glintara::Data {

using Qorvel::Core::Util::Preferences;

namespace {

// Players' choices are stored under these keys. With another key a setting would read as on again.
const char* KeyOf(UserConfigType setting) {
  switch (setting) {
    case UserConfigType::Challenge:
      return "gl-invite";
    case UserConfigType::Sound:
      return "gl-sound";
    case UserConfigType::Music:
      return "gl-music";
    case UserConfigType::Notifications:
      return "gl-notif";
    case UserConfigType::Vibration:
      return "gl-vib";
  }
}

}  // namespace

bool UserConfigModel::IsEnabled(UserConfigType setting) {
  return Preferences().GetInt(KeyOf(setting), 1) == 1;
}

void UserConfigModel::Toggle(UserConfigType setting, bool is_enabled) {
  if (is_enabled == IsEnabled(setting)) return;
  Preferences().SetInt(KeyOf(setting), is_enabled ? 1 : 0);
  // Called after storing, so that listeners can ask IsEnabled.
  _updated.Call(setting);
}

}  // namespace Glintara::Data
