/*
 * Keeps a switch in the layout in step with one stored setting. The layout's `of` picks the
 * setting, enabling shows its state, and each toggle by the player is stored before the label is
 * drawn anew.
 */
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/toggle.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara {

using namespace Engine;
using Data::UserConfigModel;
using Data::UserConfigType;

namespace {

/// Connects a switch with one of the settings: `<Switch with="SettingSwitch" of="music"/>`. Its
/// child `Label` is paler while the setting is off.
class SettingSwitch final : public Component {
 protected:
  void Bind(Fields& fields) override {
    fields.Value("of", _setting,
                 {{"music", UserConfigType::Music},
                  {"sound", UserConfigType::Sound},
                  {"vibration", UserConfigType::Vibration},
                  {"notifications", UserConfigType::Notifications},
                  {"challenges", UserConfigType::Challenge}});
    fields.OptionalChild("Label", _label);
  }

  void OnEnable() override {
    auto& toggle = *Owner().Get<Toggle>();
    // Set before the listener is added, so that showing the stored state can't reach Set and play
    // a haptic.
    toggle.SetOn(UserConfigModel::IsEnabled(_setting));
    ShowLabel();
    UntilDisabled() += toggle.OnToggle([this](bool is_on) { Set(is_on); });
  }

 private:
  void Set(bool is_on) {
    UserConfigModel::Current().Toggle(_setting, is_on);
    // Lets the player feel the choice. It comes after Toggle, so the new setting already holds.
    if (_setting == UserConfigType::Vibration) {
      Common::HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
    }
    ShowLabel();
  }

  void ShowLabel() {
    // Asks the stored setting rather than the switch. A layout without a label is fine.
    if (_label) _label->SetAlpha(UserConfigModel::IsEnabled(_setting) ? 1 : 0.72f);
  }

  UserConfigType _setting{};
  Ref<Text> _label;
};

const LayoutTag<SettingSwitch> Tag("SettingSwitch");

}  // namespace

}  // namespace Glintara
