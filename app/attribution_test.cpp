#include <filesystem>
#include <gmock/gmock.h>
#include <optional>
#include <string>
#include <vector>

#include "app/buy_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/signals/signal_bus.h"
#include "engine/device/local_attribution.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "game/duel/game_manager.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/start/attach_account_task.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using testing::ElementsAre;
using testing::IsEmpty;

class AttributionTest : public testing::Test, protected ServedGame {
 protected:
  void Start() {
    game.emplace(main.loop, screen);
    game->drawing.SetWatched(false);
  }

  /// Also closes the popups that the lobby shows at first.
  void ReachLobby() {
    // The signal ends the waiting, but popups may hold it up. While one is open, every tenth look
    // tries its buttons, which leaves the popup some frames to react in between.
    bool is_quiet = false;
    const auto listening =
        SignalBus::Get<Config::LobbyTasksCompleteSignal>().AddListener([&] { is_quiet = true; });
    int frame = 0;
    const auto look = [&] {
      const auto popup = PopupSystem::Current().CurrentPopup();
      if (!popup || ++frame % 10 > 0) return is_quiet;
      for (const char* name : {"Claim", "Close"}) {
        // A popup may lack either button or hide it; then the other is tried.
        const Object* button = popup->Owner().Child(name);
        if (button && button->IsShown()) Testing::Tap(*button);
      }
      return is_quiet;
    };
    WaitFor(look, "the lobby");
  }
  void Tap(const Object& view, const char* button) {
    WaitFor([&] { return view.Child(button) && view.Child(button)->IsShown(); }, button);
    for (int i = 0; i < 20; ++i) Frame();  // people need time
    // Looked up again, because the view may have changed during the twenty frames.
    Testing::Tap(*view.Child(button));
  }

  /// Leaves the lessons of the first duel.
  void LeaveLessons() {
    Tap(game->stage.ActiveScene(), "Play");
    Reach("GameScene");
    Tap(game->stage.ActiveScene(), "Exit");
    WaitFor([] { return bool{PopupSystem::Current().CurrentPopup()}; }, "the question");
    Tap(PopupSystem::Current().CurrentPopup()->Owner(), "Action");
  }
  /// Turns the pages that are there in place of the lessons.
  void TurnPages() {
    Tap(game->stage.ActiveScene(), "Play");
    WaitFor([] { return bool{PopupSystem::Current().CurrentPopup()}; }, "the pages");
    // The popup is asked for anew on each page, so it doesn't matter whether a page replaces it.
    for (int page = 0; page < 4; ++page) {
      Tap(PopupSystem::Current().CurrentPopup()->Owner(), "Next");
    }
  }

  /// What the partner has heard since the last call.
  std::vector<std::string> Heard() {
    std::vector<std::string> texts;
    const auto& events = current<LocalAttribution>.load()->Events();
    for (; heard < events.size(); ++heard) {
      std::string& text = texts.emplace_back(events[heard].name);
      // Values follow the name in this order, whatever the order in the event: `af_purchase EUR
      // 1.09` has the currency before the revenue.
      for (const char* value : {"af_registration_method", "af_currency", "af_revenue"}) {
        const auto found = events[heard].values.find(value);
        if (found != events[heard].values.end()) text += ' ' + found->second.value();
      }
    }
    return texts;
  }

  Screen screen = Screen::InMemory(1080, 1920);
  std::optional<Game> game;
  // How many events `Heard` has already given. Set it back to 0 with a new game whose list begins
  // anew, or its first events are skipped.
  std::size_t heard = 0;
};

TEST_F(AttributionTest, ThePartnerHearsWhatPlayersDo) {
  configuration.Complete(Configuration("attribution.key = s3cret"));
  Start();
  Reach("TutorialLobbyScene");
  EXPECT_THAT(Heard(), ElementsAre("start", "af_login", "af_dau", "appsflyer_device_tracking",
                                   "af_app_open"));
  LeaveLessons();
  ReachLobby();
  EXPECT_THAT(Heard(), ElementsAre("af_ftue_complete"));

  const auto attached = Tasks::AttachAccountTask::Execute(
      Qtr::Systems::Authentication::AuthenticationMethod::Facebook);
  WaitFor([&] { return attached.IsCompleted(); }, "the account");
  ReachLobby();
  game->Pause();
  // Coming back from the background is what adds the second `af_app_open`.
  game->Resume();
  EXPECT_THAT(Heard(), ElementsAre("af_complete_registration Facebook", "af_app_open"));

  // Neither closing the shop's question nor a declined payment is a purchase to the partner.
  Buy(*this, "glintara.coins1", "Close", "1.09");
  Buy(*this, "glintara.coins1", "Decline", "1.09");
  EXPECT_THAT(Heard(), IsEmpty());
  Buy(*this, "glintara.coins1", "Pay", "1.09");
  EXPECT_THAT(Heard(), ElementsAre("af_purchase EUR 1.09"));
  // This purchase waits for somebody's approval, so nothing is heard at first. The wait below
  // looks at the size of the list and leaves the event for `Heard`.
  Buy(*this, "glintara.coins2", "Ask", "5.49");
  EXPECT_THAT(Heard(), IsEmpty());
  WaitFor([&] { return current<LocalAttribution>.load()->Events().size() > heard; },
          "the approval");
  EXPECT_THAT(Heard(), ElementsAre("af_purchase EUR 5.49"));

  // The game is killed before the payments service has booked the next one, and then updated.
  backend.Steer("answer /iap/v3/transactions 500 {}");
  Buy(*this, "glintara.coins3", "Pay", "10.99");
  // An older version in the store makes the next start look like an update.
  game->store.SetText("UASDK_BundleVersion", "0.9");
  game.reset();
  heard = 0;
  Start();
  ReachLobby();
  // Six events come from the start, including the update, and the seventh is the purchase. Their
  // order isn't fixed, as the purchase is booked in its own time.
  WaitFor([] { return current<LocalAttribution>.load()->Events().size() == 7; }, "the purchase");
  EXPECT_THAT(Heard(), testing::UnorderedElementsAre("start", "af_login", "af_dau",
                                                     "appsflyer_device_tracking", "af_app_open",
                                                     "af_update", "af_purchase EUR 10.99"));
}

/// An experiment: every other new player reads pages, and has the first real duel after them.
TEST_F(AttributionTest, OnlyWhoHadLessonsCompletesThem) {
  configuration.Complete(Configuration("attribution.key = s3cret"));
  Start();
  Reach("TutorialLobbyScene");
  game.reset();
  // Without its preferences the game takes the next start for that of another new player, who gets
  // the pages. The game is closed first, so that it can't write them again.
  std::filesystem::remove(data_folder.Path() / "preferences");
  Start();
  Reach("TutorialLobbyScene");
  // Drops the events of the start, so that the last check sees just what came after the pages.
  Heard();
  TurnPages();
  const auto& match = Data::GameManager::Current();
  // Once a turn has begun outside the tutorial, the pages are over, and a completed tutorial would
  // have been told.
  WaitFor([&] { return !match.InTutorial() && match.Data().IsTurnStarted; }, "the duel");
  game->Pause();
  game->Resume();
  EXPECT_THAT(Heard(), ElementsAre("af_app_open"));
}

TEST_F(AttributionTest, WithoutAKeyThereIsNoPartner) {
  Start();
  Reach("TutorialLobbyScene");
  game->Quit();
  EXPECT_FALSE(current<LocalAttribution>);
  // Without a partner, the backend isn't asked for assignments, and the store gets none of the
  // partner's keys.
  EXPECT_THAT(backend.Requests("/optimize/v3/assignments"), IsEmpty());
  EXPECT_FALSE(game->store.HasKey("UASDK_BundleVersion"));
  EXPECT_FALSE(game->store.HasKey("UA_MMP_Toggle_Config"));
}

}  // namespace
}  // namespace Glintara
