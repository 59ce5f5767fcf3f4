/*
 * Chooses between two sets of buttons each time the lobby's buttons are enabled, by the player's
 * episode, and ties each button to its task. A button is busy until its task ends, so the waits at
 * the end of the tasks hold off a hasty second tap.
 */
#include <utility>

#include "engine/runtime/waits.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "framework/display/screenshot_utils.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "game/meta/feedback/feedback.h"
#include "game/shell/models/user_data_model.h"
#include "game/start/offer_tutorial.h"
#include "game/systems/league_system.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// Beside the friends at the table: new players can ask how to play, and write to us. Later, the
/// way to the league's table takes that place.
class LobbyButtons final : public Component {
 protected:
  void OnEnable() override {
    // Index 0 is the first episode: it shows the two buttons for help, and from index 1 on the
    // league's table replaces them.
    const bool is_new = Data::UserDataModel::Current().EpisodeIndex() == 0;
    _how_to_play->Owner().SetActive(is_new);
    _feedback->Owner().SetActive(is_new);
    _league_table->Owner().SetActive(!is_new);
    UntilDisabled() += _league_table->OnClickUntilDone(ShowLeagueTable);
    UntilDisabled() += _how_to_play->OnClickUntilDone(Tasks::OfferTutorial);
    UntilDisabled() += _feedback->OnClickUntilDone(WriteToUs);
  }

 private:
  static Task<> ShowLeagueTable() {
    Qtr::Systems::Logging::QtrLogger::Info("[League]::Clicked League Enter Button.");
    Systems::LeagueSystem::ShowLeagueRankings(false);
    // The rankings aren't awaited, so without this the button would be free again at once.
    return Delay(1s);
  }

  static Task<> WriteToUs() {
    // Taken before the popup opens, which would otherwise cover the lobby in the picture.
    auto screenshot = co_await Qtr::Utils::ScreenshotUtils::TakeScreenshot();
    co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Popup::Feedback>(
        "Popup - Feedback", Popup::FeedbackPopupData{.Screenshot = std::move(screenshot)},
        Qtr::Popups::Above);
    co_await Delay(500ms);
  }

  Ref<Button> _how_to_play = Child("HowToPlay");
  Ref<Button> _feedback = Child("Feedback");
  Ref<Button> _league_table = Child("LeagueTable");
};

const LayoutTag<LobbyButtons> Tag("LobbyButtons");

}  // namespace

}  // namespace Glintara::Views::Lobby
