#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/display/screenshot_utils.h"
#include "framework/screens/popup_base.h"
#include "services/accounts/identity/authentication_method.h"

namespace Glintara::Views::Popup {

struct SettingsPopupData {
  /// What the player saw, for those who write to us.
  Qtr::Utils::ScreenshotUtils::Screenshot Screenshot;
};

/// "Popup - Settings": switches, the language, the player's account, and ways to us.
class Settings final : public Qtr::Popups::PopupBase {
 public:
  void SetData(const SettingsPopupData& data) { _data = data; }

 protected:
  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

 private:
  void ShowAccountButtons();
  static Engine::Task<> Open(std::string popup);
  static Engine::Task<> LogOut();
  Engine::Task<> WriteToUs();
  static Engine::Task<> OpenOurPage();

  SettingsPopupData _data;
  Engine::Ref<Engine::Text> _player_id;
  Engine::Ref<Engine::Button> _language;
  Engine::Ref<Engine::Text> _language_name;
  Engine::Ref<Engine::Object> _for_guests;
  Engine::Ref<Engine::Button> _connect;
  Engine::Ref<Engine::Button> _connect_apple;
  Engine::Ref<Engine::Button> _log_out;
  Engine::Ref<Engine::Button> _how_to_play;
  Engine::Ref<Engine::Button> _feedback;
  Engine::Ref<Engine::Button> _our_page;
  Engine::Ref<Engine::Button> _legal;
};

}  // namespace Glintara::Views::Popup
