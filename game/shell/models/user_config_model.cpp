#include "game/shell/models/user_config_model.h"

#include <array>
#include <cstddef>

#include "engine/storage/key_value_store.h"

namespace Glintara::Data {

namespace {

const char* KeyOf(UserConfigType setting) {
  constexpr std::array Keys{"gl-invite", "gl-sound", "gl-music", "gl-notif", "gl-vib"};
  return Keys[static_cast<std::size_t>(setting)];
}

}  // namespace

bool UserConfigModel::IsEnabled(UserConfigType setting) {
  return Engine::KeyValueStore::Current().GetInt(KeyOf(setting), 1) == 1;
}

void UserConfigModel::Toggle(UserConfigType setting, bool is_enabled) {
  if (is_enabled == IsEnabled(setting)) return;
  Engine::KeyValueStore::Current().SetInt(KeyOf(setting), is_enabled ? 1 : 0);
  _updated.Call(setting);
}

}  // namespace Glintara::Data
