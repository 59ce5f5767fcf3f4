#include "game/shell/sounds/haptic_player.h"

#include "game/shell/models/user_config_model.h"

namespace Glintara::Common {

void HapticPlayer::PlayHaptic(const Engine::Haptic& haptic) {
  using Data::UserConfigModel;
  if (!Engine::current<UserConfigModel>) return;
  if (!UserConfigModel::IsEnabled(Data::UserConfigType::Vibration)) return;
  Engine::Haptics::Current().Play(haptic);
}

void HapticPlayer::PlayButtonClick() {
  PlayHaptic(Engine::HapticPreset::Selection);
}

}  // namespace Glintara::Common
