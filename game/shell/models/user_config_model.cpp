#include "game/shell/models/user_config_model.h"

#include <array>
#include <cstddef>

#include "core/files/preferences.h"

namespace Glintara::Data {

using Qorvel::Core::Util::Preferences;

namespace {

const char* KeyOf(UserConfigType setting) {
  constexpr std::array Keys{"gl-invite", "gl-sound", "gl-music", "gl-notif", "gl-vib"};
  return Keys[static_cast<std::size_t>(setting)];
}

}  // namespace

bool UserConfigModel::IsEnabled(UserConfigType setting) {
  return Preferences().GetInt(KeyOf(setting), 1) == 1;
}

void UserConfigModel::Toggle(UserConfigType setting, bool is_enabled) {
  if (is_enabled == IsEnabled(setting)) return;
  Preferences().SetInt(KeyOf(setting), is_enabled ? 1 : 0);
  _updated.Call(setting);
}

}  // namespace Glintara::Data
