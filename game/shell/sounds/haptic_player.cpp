#include "game/shell/sounds/haptic_player.h"

#include "game/shell/models/user_config_model.h"

namespace Glintara::Common {

void HapticPlayer::PlayHaptic(const Engine::Haptic& haptic) {
  const Data::UserConfigModel* config = Engine::current<Data::UserConfigModel>;
  if (config && config->VibrationEnabled()) Engine::Haptics::Current().Play(haptic);
}

void HapticPlayer::PlayButtonClick() {
  PlayHaptic(Engine::HapticPreset::Selection);
}

}  // namespace Glintara::Common
