/*
 * Declares the settings popup, which finds its children by name while it is being made and
 * connects them in OnEnable. SetData gives it a screenshot, which it keeps for the feedback popup.
 */
#pragma once

#include <string>

#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/display/screenshot_utils.h"
#include "framework/screens/popup_base.h"
#include "services/accounts/identity/authentication_method.h"

namespace Glintara::Views::Popup {

/// "Popup - Settings": switches, the language, the player's account, and ways to us.
class Settings final : public Qtr::Popups::PopupBase {
 public:
  using Screenshot = Qtr::Utils::ScreenshotUtils::Screenshot;
  /// What the player saw, for those who write to us.
  void SetData(const Screenshot& screenshot) { _screenshot = screenshot; }

 protected:
  void OnEnable() override;

 private:
  void ShowAccountButtons();
  // Static, like LogOut and OpenOurPage: these coroutines use no field, so they don't depend on
  // the popup still being there when they go on.
  static Engine::Task<> Open(std::string popup);
  static Engine::Task<> LogOut();
  Engine::Task<> WriteToUs();
  static Engine::Task<> OpenOurPage();

  // Empty-handed until SetData is called; WriteToUs passes on what is here at the time of the tap.
  Screenshot _screenshot;
  Engine::Ref<Engine::Text> _player_id = Child("PlayerId");
  Engine::Ref<Engine::Button> _language = Child("Language");
  Engine::Ref<Engine::Text> _language_name = Child("Language/Name");
  // Active exactly when the account isn't secured, the opposite of the log-out button.
  Engine::Ref<Engine::Object> _for_guests = Child("ForGuests");
  Engine::Ref<Engine::Button> _connect = Child("Connect");
  Engine::Ref<Engine::Button> _connect_apple = Child("ConnectApple");
  Engine::Ref<Engine::Button> _log_out = Child("LogOut");
  Engine::Ref<Engine::Button> _how_to_play = Child("HowToPlay");
  Engine::Ref<Engine::Button> _feedback = Child("Feedback");
  Engine::Ref<Engine::Button> _our_page = Child("OurPage");
  Engine::Ref<Engine::Button> _legal = Child("Legal");
};

}  // namespace Glintara::Views::Popup
