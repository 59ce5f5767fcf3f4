#include "game/shell/sounds/haptic_system.h"

#include <utility>
#include <variant>

#include "game/shell/models/user_config_model.h"

namespace Glintara::Systems {

namespace {

/// Any pulse counts as stronger than all presets, because it lasts longer.
int StrengthOf(const Engine::Haptic& haptic) {
  const auto* preset = std::get_if<Engine::HapticPreset>(&haptic);
  return preset ? static_cast<int>(*preset)
                : static_cast<int>(Engine::HapticPreset::HeavyImpact) + 1;
}

}  // namespace

void HapticSystem::Play(const Engine::Haptic& haptic) {
  if (!_strongest || StrengthOf(*_strongest) < StrengthOf(haptic)) _strongest = haptic;
}

/// Checks the setting only now, because the player may have switched vibration off in this frame.
void HapticSystem::EndFrame() {
  const auto felt = std::exchange(_strongest, {});
  if (!felt || !Data::UserConfigModel::IsEnabled(Data::UserConfigType::Vibration)) return;
  Engine::Haptics::Current().Play(*felt);
}

}  // namespace Glintara::Systems
