#pragma once

#include "engine/device/haptics.h"

/// Every screen lets players feel things with these. Without a `HapticSystem`, as in most tests,
/// nothing is felt.
namespace Glintara::Common::HapticPlayer {

void PlayHaptic(const Engine::Haptic& haptic);
void PlayButtonClick();

}  // namespace Glintara::Common::HapticPlayer
