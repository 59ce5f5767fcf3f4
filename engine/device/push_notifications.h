#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/runtime/task.h"

namespace Engine {

/// Messages that reach players who are not in the game, as the push service's own library has them
/// on a phone. For the main thread.
class PushNotifications {
 public:
  enum class Permission { NotDetermined, Denied, Authorized, Provisional, Ephemeral };
  /// What the player did with a notification: touched it, or one of its buttons.
  enum class Action { Opened, ActionTaken };

  struct Settings {
    std::string app_id;
    /// Lets the service log all that it does.
    bool is_verbose = false;
    /// Lets it show its fatal errors on the screen.
    bool shows_fatal_errors = false;
    /// Asked about each notification that comes while the game is open.
    std::function<bool(const std::string& id)> is_shown_in_game;
    std::function<void(Action)> on_opened;
  };

  virtual ~PushNotifications() = default;

  virtual void Start(Settings settings) = 0;
  /// Removes the game's notifications that the device shows.
  virtual void ClearShown() = 0;

  virtual Permission CurrentPermission() const = 0;
  /// Asks the player, if the system still allows that, and gives the permission that holds then.
  virtual Task<Permission> AskForPermission() = 0;

  /// Whether the player wants notifications, whatever the device permits. By default, they do.
  virtual void SetWanted(bool are_wanted) = 0;

  // How the push service knows this device; empty until it is registered there.
  virtual std::string UserId() const = 0;
  virtual std::string DeviceToken() const = 0;

  /// The player's id at the game's own servers.
  virtual void SetExternalUserId(std::string id) = 0;
  /// Describes the player, so that notifications can be sent to all players with the same tags.
  virtual void SendTags(const std::map<std::string, std::string>& tags) = 0;
};

}  // namespace Engine
