#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "framework/display/text_utils.h"
#include "framework/screens/scene_loading_system.h"
#include "game/boosters/time_left.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/booster_type.h"
#include "game/matchmaking/background_view.h"
#include "game/matchmaking/soft_tutorial.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/friend_signals.h"
#include "game/shell/signals/match_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/challenge_system.h"
#include "game/systems/unseen_end.h"
#include "game/tracking/league_tracking_helper.h"

namespace Glintara::Views::MatchMake {

using namespace Engine;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using Data::GameManager;
using Network::GameService;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;
using Systems::ChallengeSystem;

namespace {

/// Looks for a rival, and leads to the match with them. Friends who have challenged each other only
/// wait here for their match.
class MatchMakeController final : public Component {
 protected:
  void Bind(Fields&) override { _background = Owner().Get<BackgroundView>(); }

  void OnEnable() override {
    Data::LeagueModel::Current().CacheActiveMultiplier();
    const auto& user = Data::UserDataModel::Current();
    _you.Show(user.Name(), user.Trophy());
    UntilDisabled() += _exit->OnClick([this] { Cancel(); });
    UntilDisabled() += SignalBus::Get<Config::FriendsChallengeCancelledSignal>().AddListener(
        [this] { ReturnToLobby(); });

    const bool is_challenge = ChallengeSystem::Current().ChallengeActive();
    Qtr::Systems::Logging::QtrLogger::Info(Qorvel::Core::Format(
        "[MatchMakeController]::OnEnable, Friends Challenge Active {0}", is_challenge));
    if (is_challenge) {
      Qtr::Systems::Logging::QtrLogger::Info("[MatchMakeController]::Friends Challenge is active.");
      ShowRival();
      _time_left->Run(ChallengeSystem::Current().ChoiceEndsAt());
    } else if (GameManager::Current().IsSoftTutorial() && !FirstTimeConfig::IsTutorialComplete()) {
      CompleteMatchMake();
    } else {
      Search();
    }
  }

 private:
  /// One of the two who will play.
  struct Player {
    void Show(const std::string& who, std::int64_t count) const {
      name->SetText(who);
      trophies->SetText(Qtr::Utils::TextUtils::FormatCount(count));
      known->SetActive(true);
    }

    Ref<Object> known;
    Ref<Text> name;
    Ref<Text> trophies;
  };

  Task<> Search() {
    auto& server = GameService::Current();
    if (!server.IsLoggedIn()) co_return;  // the new login leads the player elsewhere
    Systems::UnseenEnd::RememberSearch();
    _searching += server.RegisterForResponse<JoinTableResponse>(
        [this](const auto& table) { JoinTable(table); });
    _searching += server.RegisterForResponse<StartGameResponse>(
        [this](const auto& start) { StartGame(start); });
    // The server refuses to cancel when it has found a table meanwhile: then the match begins.
    _searching += server.RegisterForResponse<CancelMatchMakeResponse>([this](const auto& response) {
      if (!response.IsSuccessful()) return;
      Systems::UnseenEnd::Forget();  // there is no duel
      ReturnToLobby();
    });

    const auto ask = [&server] {
      return server.Ask<MatchMakeResponse>(
          MatchMakeRequest::With(Data::BoostersModel::Current().Selected()));
    };
    auto answer = co_await ask();
    // A friend has just accepted a challenge. `ChallengeSystem` has left that table by now.
    while (answer && answer->Error == Network::Socket::ErrorCodes::AlreadyInTable) {
      if (_is_cancelling) co_return;  // the server would search on for somebody in the lobby
      answer = co_await ask();
    }
    if (!answer || answer->IsSuccessful()) co_return;
    GiveUp(answer->Error == Network::Socket::ErrorCodes::AlreadyInMatchMake);
  }

  void JoinTable(const JoinTableResponse& table) {
    const auto user = Data::UserDataModel::Current().UserId();
    if (!GameManager::Current().Update(table, user).IsSuccessful()) return LeaveTable();
    _exit->Owner().SetActive(false);
  }

  void StartGame(const StartGameResponse& start) {
    if (!GameManager::Current().Update(start).IsSuccessful()) return LeaveTable();
    CompleteMatchMake();
  }

  /// The server's message about the match makes no sense.
  void LeaveTable() {
    GameService::Current().SendRequest(LeaveTableRequest());
    GiveUp();
  }

  Task<> CompleteMatchMake() {
    _searching.Clear();
    constexpr Seconds StartDelay = BackgroundView::MeetingTime + BackgroundView::PartingTime;
    auto& match = GameManager::Current();
    match.SetStartDelay(StartDelay / 2);
    SignalBus::Get<Config::MatchFoundSignal>().Emit();

    _exit->Owner().SetActive(false);
    if (!match.IsSoftTutorial()) ShowRival();  // nobody is known before the rules have been read
    _background->Meet();
    UntilDisabled() += SignalBus::Get<Config::GameSceneReadySignal>().AddListener([this] {
      _background->Part();
      if (GameManager::Current().IsSoftTutorial()) SoftTutorial::Run();
    });
    co_await Delay(BackgroundView::MeetingTime);
    SignalBus::Get<Config::ChangeSceneWithDelaySignal>().Emit(Scenes::Game, StartDelay);
    if (Data::LeagueModel::Current().UserLeague() != Data::ELeague::None) {
      Tracking::LeagueTrackingHelper::LeagueGameStarted(match.GameId());
    }
  }

  /// Without a connection nobody would answer. The next login leads to a match that was found.
  void Cancel() {
    _is_cancelling = true;
    if (!GameService::Current().IsConnected()) {
      _exit->Owner().SetActive(false);
      ReturnToLobby();
    } else if (ChallengeSystem::Current().ChallengeActive()) {
      ChallengeSystem::Current().LeaveTable();
    } else if (!ChallengeSystem::Current().ChallengeGame()) {  // that opens already
      GameService::Current().Ask<CancelMatchMakeResponse>(CancelMatchMakeRequest());
    }
  }

  /// Tells the player that something went wrong, and goes back to the lobby. With
  /// `is_still_searched_for`, the server is also told to end its search.
  Task<> GiveUp(bool is_still_searched_for = false) {
    _searching.Clear();
    co_await ShowSorry("Lobby/unexpected_err", {});
    // A new login closes the message, and leads the player itself.
    if (!SceneLoadingSystem::Current().StaysIn(Scenes::MatchMake)) co_return;
    ReturnToLobby();
    if (is_still_searched_for) GameService::Current().SendRequest(CancelMatchMakeRequest());
  }

  void ReturnToLobby() {
    _searching.Clear();
    SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Lobby);
  }

  void ShowRival() {
    _glass->SetActive(false);
    _rival.Show(ChallengeSystem::Current().RivalName(),
                GameManager::Current().Data().TheirPlayerInfo().Trophy);
  }

  Ref<Button> _exit = Child("Exit");
  Ref<BackgroundView> _background;
  Player _you{Child("You/Known"), Child("You/Name"), Child("You/Trophies")};
  Player _rival{Child("Rival/Known"), Child("Rival/Name"), Child("Rival/Trophies")};
  Ref<Object> _glass = Child("Glass");
  Ref<TimeLeft> _time_left = Child("TimeLeft");  // for a friend who still chooses boosters
  Lifetime _searching;
  bool _is_cancelling = false;
};

const LayoutTag<MatchMakeController> Tag("MatchMakeController");

}  // namespace

}  // namespace Glintara::Views::MatchMake
