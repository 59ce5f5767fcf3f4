#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/files/preferences.h"
#include "engine/device/push_notifications.h"
#include "engine/runtime/current.h"
#include "framework/adapters/track_system_base.h"

namespace Qtr::Notifications::Remote {

/// The game's push notifications.
class OneSignalNotifications {
 public:
  /// This preference is 1 when the player has answered whether notifications may come.
  static constexpr auto NotificationPrefKey = "NotificationPrefKey";

  static OneSignalNotifications& Current() { return *Engine::current<OneSignalNotifications>; }

  OneSignalNotifications(std::shared_ptr<Engine::PushNotifications> service, std::string app_id,
                         std::shared_ptr<Tracking::TrackSystemBase> track_system,
                         std::shared_ptr<Qorvel::Core::Util::Preferences> preferences,
                         bool is_debug = false);

  /// Asks for permission, unless the player has already answered.
  Engine::Task<> PromptPushNotificationPermissionIfNeeded();

  // This device's ids at the push service; empty until it is registered there, or when they can't
  // be read.
  std::string GetUserId() const;
  std::string GetDeviceToken() const;

  void SetWanted(bool are_wanted) { _service->SetWanted(are_wanted); }
  void SetUserId(std::string id) { _service->SetExternalUserId(std::move(id)); }
  void SendTags(const std::map<std::string, std::string>& tags);

 private:
  const std::shared_ptr<Engine::PushNotifications> _service;
  const std::shared_ptr<Tracking::TrackSystemBase> _track_system;
  const std::shared_ptr<Qorvel::Core::Util::Preferences> _preferences;
  Engine::MakeCurrent<OneSignalNotifications> _current{*this};
};

}  // namespace Qtr::Notifications::Remote
