#include "engine/device/local_push_notifications.h"

namespace Engine {

void LocalPushNotifications::Receive(const std::string& id) {
  if (!_are_wanted) return;
  if (!_settings.is_shown_in_game || _settings.is_shown_in_game(id)) _shown.push_back(id);
}

void LocalPushNotifications::Open(const std::string& id) {
  if (std::erase(_shown, id) > 0 && _settings.on_opened) _settings.on_opened(Action::Opened);
}

Task<PushNotifications::Permission> LocalPushNotifications::AskForPermission() {
  if (_permission == Permission::NotDetermined) _permission = _answer;
  return Task<Permission>::Done(_permission);
}

void LocalPushNotifications::SendTags(const std::map<std::string, std::string>& tags) {
  for (const auto& [name, value] : tags) _tags[name] = value;
}

}  // namespace Engine
