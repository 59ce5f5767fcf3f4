/*
 * Binds one row of the settings to one player preference. The layout names the preference,
 * OnEnable shows its stored state, and a toggle stores the new state, adjusts the label and holds
 * the button back for a moment.
 */
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/toggle.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/sounds/haptic_player.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Data::UserConfigModel;
using Data::UserConfigType;

namespace {

/// A row of the settings that switches one of them.
class SettingsSwitch final : public Component {
 protected:
  void Bind(Fields& fields) override {
    // The layout's "of" value picks the preference. A new kind of row needs an entry here as well
    // as its UserConfigType.
    fields.Value("of", _setting,
                 {{"music", UserConfigType::Music},
                  {"sound", UserConfigType::Sound},
                  {"vibration", UserConfigType::Vibration},
                  {"notifications", UserConfigType::Notifications},
                  {"challenges", UserConfigType::Challenge}});
    fields.Child("Label", _label);
    fields.Child("Switch", _switch);
    // Toggle and button are two components of the same child: one holds the state, the other lets
    // Set block taps.
    fields.Child("Switch", _button);
  }

  void OnEnable() override {
    _switch->SetOn(UserConfigModel::IsEnabled(_setting));
    // Reads the switch, so it has to follow SetOn.
    Grey();
    UntilDisabled() += _switch->OnToggle([this](bool is_on) { Set(is_on); });
  }

 private:
  Task<> Set(bool is_on) {
    // Blocks further taps until the wait below is over, so that quick tapping cannot flip the
    // preference back and forth.
    _button->SetInteractable(false);
    UserConfigModel::Current().Toggle(_setting, is_on);
    Grey();
    if (_setting == UserConfigType::Vibration && is_on) {
      // Lets the player feel what has just been turned on. It comes after Toggle, when the new
      // state is already stored.
      Common::HapticPlayer::PlayHaptic(HapticPreset::HeavyImpact);
    }
    co_await Delay(540ms);
    if (_button) _button->SetInteractable(true);
  }

  void Grey() { _label->SetAlpha(_switch->IsOn() ? 1 : 0.6F); }

  UserConfigType _setting{};
  Ref<Text> _label;
  Ref<Toggle> _switch;
  Ref<Button> _button;
};

const LayoutTag<SettingsSwitch> Tag("SettingsSwitch");

}  // namespace

}  // namespace Glintara::Views::Popup
