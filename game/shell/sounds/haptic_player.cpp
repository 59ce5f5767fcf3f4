/*
 * Hands each impulse to the current `HapticSystem`, which keeps the strongest until the frame
 * ends; a click is simply the `Selection` preset.
 */
#include "game/shell/sounds/haptic_player.h"

#include "game/shell/sounds/haptic_system.h"

namespace Glintara::Common {

void HapticPlayer::PlayHaptic(const Engine::Haptic& haptic) {
  if (Systems::HapticSystem* haptics = Engine::current<Systems::HapticSystem>)
    haptics->Play(haptic);
}

void HapticPlayer::PlayButtonClick() {
  PlayHaptic(Engine::HapticPreset::Selection);
}

}  // namespace Glintara::Common
