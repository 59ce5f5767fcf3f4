#pragma once

#include "engine/device/haptics.h"

/// The functions with which all screens make the phone vibrate. Without a `HapticSystem`, as in
/// most tests, they do nothing.
namespace Glintara::Common::HapticPlayer {

void PlayHaptic(const Engine::Haptic& haptic);
void PlayButtonClick();

}  // namespace Glintara::Common::HapticPlayer
