#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/display/screenshot_utils.h"
#include "framework/screens/popup_system.h"
#include "game/settings/settings.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Lobby {

using namespace Engine;

namespace {

/// Shows the player's name in the header. It leads to the settings, too, where the account is.
class HeaderController final : public Component {
 protected:
  void OnEnable() override {
    _name->SetText(Data::UserDataModel::Current().Name());
    UntilDisabled() += _player->OnClickUntilDone(OpenSettings);
    UntilDisabled() += _settings->OnClickUntilDone(OpenSettings);
  }

 private:
  /// Takes a screenshot first, which players can attach when they write to us from the settings.
  static Task<> OpenSettings() {
    auto screenshot = co_await Qtr::Utils::ScreenshotUtils::TakeScreenshot();
    co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Popup::Settings>("Popup - Settings",
                                                                            std::move(screenshot));
  }

  Ref<Text> _name = Child("Name");
  Ref<Button> _player = Child("Player");
  Ref<Button> _settings = Child("Settings");
};

const LayoutTag<HeaderController> Tag("HeaderController");

}  // namespace

}  // namespace Glintara::Views::Lobby
