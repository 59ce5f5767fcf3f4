#pragma once

#include <functional>
#include <utility>

#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"

namespace Glintara::Data {

/// `Challenge`: whether friends may challenge the player.
enum class UserConfigType { Challenge, Sound, Music, Notifications, Vibration };

/// What the player has switched on and off in the settings. At first all is on.
class UserConfigModel {
 public:
  static UserConfigModel& Current() { return *Engine::current<UserConfigModel>; }

  static bool IsEnabled(UserConfigType setting);
  void Toggle(UserConfigType setting, bool is_enabled);

  /// Hears which setting has changed.
  Engine::Handle OnUpdate(std::function<void(UserConfigType)> listener) {
    return _updated.Add(std::move(listener));
  }

 private:
  Engine::Listeners<UserConfigType> _updated;
  Engine::MakeCurrent<UserConfigModel> _current{*this};
};

}  // namespace Glintara::Data
