#include <string>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "engine/storage/configuration.h"
#include "engine/storage/texts.h"
#include "framework/adapters/browser.h"
#include "framework/screens/popup_base.h"
#include "framework/web/game_version.h"
#include "framework/web/legal_system.h"
#include "game/shell/error_popups.h"
#include "game/shell/signals/application_signals.h"
#include "game/start/open_page.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Web::Browser;

namespace {

/// "Popup - LegalAbout" has links to the legal texts, and to the page where players can ask for
/// their data or delete their account.
class LegalAndAbout final : public Qtr::Popups::PopupBase {
 protected:
  void OnEnable() override {
    _version->SetText(Qorvel::Core::Format(Texts::Current().Get("Settings/version"),
                                           Qtr::Build::GameVersion::Current().Version()));
    UntilDisabled() +=
        _privacy_policy->OnClick([this] { RestUntilDone(OpenOnWebsite("/privacy/policy")); });
    UntilDisabled() +=
        _terms->OnClick([this] { RestUntilDone(OpenOnWebsite("/legal/terms-of-service")); });
    // Both buttons open the same page.
    for (const auto& button : {_data_request, _delete_account}) {
      UntilDisabled() += button->OnClick([this] { RestUntilDone(OpenAccountPage()); });
    }
  }

 private:
  static Task<> OpenOnWebsite(std::string path) {
    co_await Delay(100ms);  // so that the player sees the button react
    co_await Tasks::OpenPage(Configuration::Current().Get("legal.website").value_or("") + path);
  }

  /// Empty if there is none.
  static Task<std::string> FetchAccountPage() {
    constexpr float AsLongAsItTakes = 1U << 31;
    SignalBus::Get<Config::LoadingWidgetShowSignal>().Emit(AsLongAsItTakes);
    const auto fetching = Qtr::Legal::LegalSystem::Current().GetAccountDeleteUrl();
    co_await fetching.Ended();
    SignalBus::Get<Config::LoadingWidgetHideSignal>().Emit();
    co_return fetching.IsDone() ? fetching.Result() : "";
  }

  Task<> OpenAccountPage() {
    co_await Delay(100ms);
    _fetching->SetActive(true);
    const std::string page = co_await FetchAccountPage();
    _fetching->SetActive(false);
    if (page.empty()) co_return co_await ShowSorry("Settings/no_page");
    // The page knows who the player is by its address, which nobody else may read.
    if (!co_await Browser::Current().Open(page)) {
      co_return co_await ShowSorry("Settings/no_browser");
    }
    co_await Delay(500ms);
  }

  Ref<Button> _privacy_policy = Child("PrivacyPolicy");
  Ref<Button> _terms = Child("Terms");
  Ref<Button> _data_request = Child("DataRequest");
  Ref<Button> _delete_account = Child("DeleteAccount");
  Ref<Text> _version = Child("Version");
  Ref<Object> _fetching = Child("Fetching");
};

const LayoutTag<LegalAndAbout> Tag("LegalAndAbout");

}  // namespace

}  // namespace Glintara::Views::Popup
