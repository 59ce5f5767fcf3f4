/*
 * Shows the tutorial pages in a popup and, once the player goes past the last one, finds a rival
 * and changes the scene. Swipes and both buttons lead to ShowPage, which hands over to Complete
 * and then FindRival. FindRival collects the server's messages about the table and the start, and
 * dismisses the popup only when the search is decided. Run opens the popup, and goes to the
 * matchmaking scene instead if there is none.
 */
#include "game/matchmaking/soft_tutorial.h"

#include <cstddef>
#include <optional>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/pages.h"
#include "framework/screens/popup_system.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using namespace Engine;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using Network::GameService;
using Pennoro::Core::Signals::SignalBus;

namespace {

/// The pages. After the last one, a closing page stays over the board until the first match begins.
class SoftTutorialPopup final : public Qtr::Popups::PopupBase {
 protected:
  void OnEnable() override {
    ShowPage(_pages->Page());
    UntilDisabled() += _pages->OnSwipe([this](int page) { ShowPage(page); });
    UntilDisabled() += _back->OnClick([this] { TurnTo(_pages->Page() - 1); });
    UntilDisabled() += _next->OnClick([this] { TurnTo(_pages->Page() + 1); });
  }

 private:
  void TurnTo(int page) {
    // Position() matches the page number exactly only at rest, so a second tap in the middle of a
    // turn is dropped.
    if (_pages->Position() != static_cast<float>(_pages->Page())) return;  // it isn't there yet
    _pages->TurnTo(page);
    ShowPage(page);
  }

  void ShowPage(int page) {
    // The closing page has no dot: with four dots, last is 3 and page 4 completes the tutorial.
    // The cast comes before the subtraction, so that an empty list gives -1 and not a huge
    // unsigned number.
    const int last = static_cast<int>(_dots.size()) - 1;
    if (page > last) return Complete();
    for (int i = 0; i <= last; ++i) {
      _dots[static_cast<std::size_t>(i)]->SetPicture(i == page ? "page_dot_on" : "page_dot_off");
    }
    _back->Owner().SetActive(page > 0);
    _next_text->SetKey(page == last ? "Lobby/tutorial_end_start" : "Lobby/next");
  }

  void Complete() {
    for (Object* done : {_dot_row.Get(), &_back->Owner(), &_next->Owner()}) done->SetActive(false);
    _waiting->SetActive(true);
    // The tutorial is marked as complete before the search begins, so this doesn't depend on how
    // the search ends.
    FirstTimeConfig::CompleteTutorial();
    RestUntilDone(FindRival());
  }

  Task<> FindRival() {
    auto& server = GameService::Current();
    std::optional<JoinTableResponse> table;
    std::optional<StartGameResponse> start;
    bool is_led_elsewhere = false;  // a new connection has changed the scene
    // Listening starts before the request goes out, because the table and the start may arrive
    // while its answer is still awaited.
    Lifetime listening;
    listening +=
        server.RegisterForResponse<JoinTableResponse>([&](const auto& news) { table = news; });
    listening +=
        server.RegisterForResponse<StartGameResponse>([&](const auto& news) { start = news; });
    listening += SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
        [&](const std::string&) { is_led_elsewhere = true; });

    std::optional<MatchMakeResponse> answer;
    if (server.IsLoggedIn()) {  // otherwise a new login leads them elsewhere
      answer = co_await server.Ask<MatchMakeResponse>(
          MatchMakeRequest::With(Data::BoostersModel::Current().Selected()));
    }
    // Without a login there is no answer, and that doesn't count as a refusal. The wait then goes
    // on until a start arrives or the scene changes.
    const bool is_refused = answer && !answer->IsSuccessful();
    co_await Until([&] { return start || is_refused || is_led_elsewhere; });
    // The listeners write into locals of this coroutine. They are cleared so that later messages,
    // or the scene signals sent below, no longer change what was decided.
    listening.Clear();
    Dismiss();
    if (is_led_elsewhere) co_return;
    // A start without a table can't be played, so it takes the same way out as a refusal: back to
    // the lobby with an apology.
    if (table && start && Begin(*table, *start)) {
      SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Game);
    } else {
      SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Lobby);
      // Only a table that was really joined has to be left.
      if (table) server.SendRequest(LeaveTableRequest());
      co_await ShowSorry("Lobby/unexpected_err", {});
    }
  }

  // The table goes in before the start, and the start isn't tried if the table fails. On false,
  // FindRival returns to the lobby.
  static bool Begin(const JoinTableResponse& table, const StartGameResponse& start) {
    auto& match = Data::GameManager::Current();
    if (!match.Update(table, Data::UserDataModel::Current().UserId()).IsSuccessful() ||
        !match.Update(start).IsSuccessful()) {
      return false;
    }
    match.SetStartDelay(Seconds{0.3});
    return true;
  }

  Ref<Pages> _pages = Child("Pages");
  Ref<Object> _dot_row = Child("Dots");
  // The same child as _dot_row, here as the list of its pictures. Their number sets how many pages
  // ShowPage counts.
  std::vector<Ref<Image>> _dots = Child("Dots");
  Ref<Object> _waiting = Child("Waiting");
  Ref<Button> _back = Child("Back");
  Ref<Button> _next = Child("Next");
  Ref<Text> _next_text = Child("Next/Text");
};

const LayoutTag<SoftTutorialPopup> Tag("SoftTutorialPopup");

}  // namespace

Task<> SoftTutorial::Run() {
  co_await Delay(Seconds{1});  // the board is seen first
  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<SoftTutorialPopup>(
      "Popup - Soft Tutorial", {}, {}, Qtr::Popups::EPopupPriority::High);
  // A popup that was shown takes care of the search and the change of scene itself.
  if (popup) co_return;
  // Missing pages don't hold the player up.
  FirstTimeConfig::CompleteTutorial();
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::MatchMake);
}

}  // namespace Glintara
