/*
 * Runs the settings popup. Each enabling refreshes the texts, shows the buttons that suit the
 * account, and ties every button to its action until the popup is disabled. Most actions are tasks
 * that open a further popup and end when it has been shown; logging out and starting the tutorial
 * instead finish with a signal on the bus.
 */
#include "game/meta/settings/settings.h"

#include <utility>

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/configuration.h"
#include "engine/storage/texts.h"
#include "framework/adapters/browser.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/match3/duel/booster_manager.h"
#include "game/match3/duel/game_manager.h"
#include "game/meta/feedback/feedback.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/attach_account_task.h"
#include "game/start/login_controller.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::Authentication::QisAuthentication;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

const LayoutTag<Settings> Tag("Settings");

namespace {

// Used for the popups that lie over the settings and leave them in place. OfferTutorial passes its
// own options, without KeepPrevious.
constexpr Qtr::Popups::StackingOptions Above{.IsStacking = true, .KeepPrevious = true};

}  // namespace

// OnEnable dereferences every one of these references without a check, so they have to be filled
// before it runs.
void Settings::Bind(Fields& fields) {
  fields.Child("PlayerId", _player_id);
  fields.Child("Close", _close);
  fields.Child("Language", _language);
  fields.Child("Language/Name", _language_name);
  fields.Child("Connect", _connect);
  fields.Child("LogOut", _log_out);
  fields.Child("HowToPlay", _how_to_play);
  fields.Child("Feedback", _feedback);
  fields.Child("OurPage", _our_page);
  fields.Child("Legal", _legal);
}

void Settings::OnEnable() {
  // Set before the buttons are tied, so that a login begun from here is already tracked under this
  // domain.
  Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("settings");
  const auto& player = QisAuthentication::Current();
  // The id is captured by value, so the function does not depend on the player object. The pattern
  // is looked up whenever the function is called, not once here.
  _player_id->SetText([id = player.PlayerId()] {
    return Qorvel::Core::Format(Texts::Current().Get("Settings/player_id"), id);
  });
  const bool is_secured = player.IsAccountSecured();
  // Exactly one of the two buttons is switched on: Connect for an account that is not yet secured,
  // LogOut for one that is.
  _connect->Owner().SetActive(!is_secured);
  _log_out->Owner().SetActive(is_secured);
  UntilDisabled() += _connect->OnClickUntilDone([]() -> Task<> {
    co_await Tasks::AttachAccountTask::Execute(
        Qorvel::Qdk::Services::Identity::AuthenticationMethod::Facebook);
  });
  UntilDisabled() += _log_out->OnClickUntilDone(LogOut);

  _language_name->SetText([] { return Texts::Current().Language(); });
  UntilDisabled() += _language->OnClickUntilDone([] { return Open("Popup - Language Select"); });

  // The tutorial is played in GameScene itself, and OfferTutorial would replace the session there,
  // so it cannot be started from that scene.
  _how_to_play->SetInteractable(SceneLoadingSystem::Current().CurrentSceneName() != "GameScene");
  UntilDisabled() += _how_to_play->OnClickUntilDone(OfferTutorial);
  UntilDisabled() += _feedback->OnClickUntilDone([this] { return WriteToUs(); });
  UntilDisabled() += _our_page->OnClickUntilDone(OpenOurPage);
  UntilDisabled() += _legal->OnClickUntilDone([] { return Open("Popup - LegalAbout"); });
  UntilDisabled() += _close->OnClick([this] { Dismiss(); });
}

// The name is taken by value, because a coroutine keeps its parameters in its own frame. A
// reference to the caller's temporary string could dangle after the first wait.
Task<> Settings::Open(std::string popup) {
  co_await PopupSystem::Current().ShowPopup<PopupBase>(std::move(popup), Above);
}

Task<> Settings::LogOut() {
  co_await QisAuthentication::Current().Logout();
  // The login screen asks who plays now.
  Qorvel::Core::Util::Preferences().SetBool(Login::LoginController::LoggedOutKey, true);
  // Sent last, so that listeners find the logout done and the flag already set.
  SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
}

Task<> Settings::WriteToUs() {
  // The screenshot is handed on from the data that these settings were opened with.
  co_await PopupSystem::Current().ShowPopup<Feedback>(
      "Popup - Feedback", FeedbackPopupData{.Screenshot = _data.Screenshot}, Above);
}

Task<> Settings::OpenOurPage() {
  co_await Delay(100ms);  // the button is seen to answer
  Qtr::Web::Browser::Current().Open(Configuration::Current().Get("social.page").value_or(""));
  // The task goes on for half a second after the request to the browser, so the click counts as
  // unfinished for that long.
  co_await Delay(500ms);
}

/// Goes on when the settings have made room for the offer.
Task<> Settings::OfferTutorial() {
  auto& texts = Texts::Current();
  const auto offer = co_await PopupSystem::Current().ShowPopup<InfoPopup>(
      "Popup - Info",
      InfoPopupData{.Title = texts.Get("Popups/show_tutorial_title"),
                    .Description = texts.Get("Popups/show_tutorial_desc"),
                    .ActionButtonText = texts.Get("Popups/show_tutorial_action")},
      {.IsStacking = true});
  // Without a popup, or with an answer other than the action button, the session and the boosters
  // stay as they are.
  if (!offer || co_await offer->Answer() != InfoAnswer::Action) co_return;
  // The answer comes before the popup is gone. The scene changes only after it has closed.
  co_await offer->Closed();
  auto& match = Data::GameManager::Current();
  // The order matters: the session becomes a tutorial first, then the boosters are updated from
  // its data, and only then is the scene asked to change.
  match.SetSessionAsTutorial();
  Data::BoosterManager::Current().Update(match.Data());
  SignalBus::Get<Config::ChangeSceneSignal>().Emit("GameScene");
}

}  // namespace Glintara::Views::Popup
