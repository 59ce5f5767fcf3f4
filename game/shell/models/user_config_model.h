#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"

namespace Glintara::Data {

enum class UserConfigType { Challenge, Sound, Music, Notifications, Vibration };

/// What the player has switched on and off in the settings. At first all is on.
class UserConfigModel {
 public:
  static UserConfigModel& Current() { return *Engine::current<UserConfigModel>; }

  static bool IsEnabled(UserConfigType setting);
  void Toggle(UserConfigType setting, bool is_enabled);

  /// Whether friends may challenge the player.
  bool ChallengeEnabled() const { return IsEnabled(UserConfigType::Challenge); }
  bool SoundEnabled() const { return IsEnabled(UserConfigType::Sound); }
  bool MusicEnabled() const { return IsEnabled(UserConfigType::Music); }
  bool NotificationsEnabled() const { return IsEnabled(UserConfigType::Notifications); }
  bool VibrationEnabled() const { return IsEnabled(UserConfigType::Vibration); }

  void ToggleChallenge(bool is_enabled) { Toggle(UserConfigType::Challenge, is_enabled); }
  void ToggleSound(bool is_enabled) { Toggle(UserConfigType::Sound, is_enabled); }
  void ToggleMusic(bool is_enabled) { Toggle(UserConfigType::Music, is_enabled); }
  void ToggleNotifications(bool is_enabled) { Toggle(UserConfigType::Notifications, is_enabled); }
  void ToggleVibration(bool is_enabled) { Toggle(UserConfigType::Vibration, is_enabled); }

  /// Hears which setting has changed.
  Engine::Handle OnUpdate(std::function<void(UserConfigType)> listener) {
    return _updated.Add(std::move(listener));
  }

 private:
  Engine::Listeners<UserConfigType> _updated;
  Engine::MakeCurrent<UserConfigModel> _current{*this};
};

}  // namespace Glintara::Data
