#pragma once

#include <utility>
#include <vector>

#include "engine/device/push_notifications.h"

namespace Engine {

/// Stands in for the push service on this machine. Notifications come only from `Receive`, and the
/// player permits them unless `SetAnswer` says otherwise.
class LocalPushNotifications : public PushNotifications {
 public:
  /// Delivers a notification while the game is open.
  void Receive(const std::string& id);
  /// The player touches a notification that is shown.
  void Open(const std::string& id);
  /// What the player will say when asked.
  void SetAnswer(Permission answer) { _answer = answer; }

  const std::vector<std::string>& Shown() const { return _shown; }
  const Settings& CurrentSettings() const { return _settings; }
  const std::string& ExternalUserId() const { return _external_user_id; }
  const std::map<std::string, std::string>& Tags() const { return _tags; }

  void Start(Settings settings) override { _settings = std::move(settings); }
  void ClearShown() override { _shown.clear(); }
  Permission CurrentPermission() const override { return _permission; }
  Task<Permission> AskForPermission() override;
  void SetWanted(bool are_wanted) override { _are_wanted = are_wanted; }
  std::string UserId() const override { return _settings.app_id.empty() ? "" : "local-user"; }
  std::string DeviceToken() const override {
    return _settings.app_id.empty() ? "" : "local-device";
  }
  void SetExternalUserId(std::string id) override { _external_user_id = std::move(id); }
  void SendTags(const std::map<std::string, std::string>& tags) override;

 private:
  Settings _settings;
  Permission _permission = Permission::NotDetermined;
  Permission _answer = Permission::Authorized;
  bool _are_wanted = true;
  std::vector<std::string> _shown;
  std::string _external_user_id;
  std::map<std::string, std::string> _tags;
};

}  // namespace Engine
