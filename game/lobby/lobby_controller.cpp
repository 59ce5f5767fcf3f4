#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/objects/component.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/touches.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/continuous_task_runner.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/boosters/booster_selection.h"
#include "game/lobby/book_view.h"
#include "game/lobby/episode_chest_view.h"
#include "game/lobby/first_book_view.h"
#include "game/lobby/speech_bubble.h"
#include "game/lobby/start_tasks.h"
#include "game/lobby/table_talk.h"
#include "game/meta/league/league_tasks.h"
#include "game/protocol/connection/game_service.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_player.h"
#include "game/systems/challenge_system.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/fetch_league.h"
#include "game/systems/unseen_end.h"
#include "game/tracking/match_tracking.h"
#include "game/tracking/play_tracking_helper.h"
#include "game/tracking/purchase_tracking_helper.h"
#include "game/tracking/session_tracking.h"
#include "game/tracking/sumo_logic_tracker.h"

namespace Glintara::Views::Lobby {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Systems::Audio;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// Where players are between their duels. First they see what is new, one thing after the other;
/// then they can play.
class LobbyController final : public Component {
 protected:
  void OnCreate() override {
    Systems::ChallengeSystem::Current().ResetChallengeGame();
    Systems::UnseenEnd::CorrectResult();
  }

  void OnEnable() override {
    _play->SetInteractable(false);
    _arrival =
        SceneLoadingSystem::Current().OnSceneTransitionCompleted([this](const std::string& scene) {
          if (scene != Scenes::Lobby) return;
          RunLobbyTasks();
          _arrival.End();
        });
    UntilDisabled() += Tween::After(1s, [] { AudioPlayer::PlayMusic(SoundType::BackgroundMusic); });
    UntilDisabled() += SignalBus::Get<Config::UserJoinedLeagueSignal>().AddListener(
        [this] { _tasks.AddTask(Tasks::ShowLeagueTutorialTask::Execute); });
    UntilDisabled() += SignalBus::Get<Config::LeagueEndedSignal>().AddListener([this] {
      AddLeagueEnd();
      _tasks.AddTask([] {  // shows all coins, even if none fly from a chest
        SignalBus::Get<Config::AnimationCompletedSignal>().Emit(Config::EEffectType::Coin);
      });
    });
    UntilDisabled() += SignalBus::Get<Config::SaveMultiplierSignal>().AddListener(
        [this] { _tasks.AddTask(Tasks::ShowSaveMultiplierPopupTask::Execute); });
    // After the next login the lobby is loaded again, and shows what is new.
    UntilDisabled() +=
        Network::GameService::Current().OnDisconnected([this](auto) { _tasks.Pause(); });
    UntilDisabled() += SceneLoadingSystem::Current().OnSceneTransitionStarted(
        [this](const std::string& next) { Close(next); });
  }

  void OnStart() override {
    Tracking::SumoLogicTracker::Current().OnMainView();
    Tracking::ViewTrackingHelper::ViewLobby();
    Tracking::GameEndTrackingHelper::TrackGameEnd();
    Tracking::AppTrackingHelper::TrackLoadTime("app_launch");
    Tracking::AppTrackingHelper::SaveTimestampForTracking();
  }

  void OnDisable() override { _tasks.Clear(); }

 private:
  /// Stops the lobby's news, and closes its popups, which would lie over the next scene; nobody can
  /// open others. After a lost connection the lobby itself is loaded again: then they stay open, so
  /// that players can go on reading and writing.
  void Close(const std::string& next_scene) {
    _tasks.Pause();
    if (next_scene == Scenes::Lobby) return;
    Owner().Get<Canvas>()->SetTouchable(false);
    Qtr::Popups::PopupSystem::Current().ClearAndDismiss();
  }

  /// Shows all news, one after the other. If one task fails, the next one follows.
  void RunLobbyTasks() {
    AddNews(Systems::UnseenEnd::Tell);
    AddNews(Tasks::ShowFacebookAttachmentRewardTask::Execute, "Facebook Attachment");
    AddNews([this] { return ShowLeagueWelcome(); }, "Show League Welcome");
    AddNews(Tasks::ShowComebackRewardTask::Execute);
    AddNews(Tasks::ShowDailyBonusTask::Execute, "Show Bonuses");
    AddLeagueEnd();
    AddNews(Tasks::ShowSaveMultiplierPopupTask::Execute, "Show League");
    AddNews([this] { return ShowEpisodeUnlock(); }, "Show Episode Unlock");
    AddNews([this] { return ShowFirstTimeStreak(); }, "Show First Time Streak");
    AddNews([] { return Systems::FacebookConnectSystem::Current().CheckAndShow(); },
            "Show Facebook Connect");
    AddNews(Tasks::ShowVersionUpdatePopupTask::Execute, "Show Version Update");
    AddNews([this] { return EnablePlay(); }, "Enable Play");
    AddNews(Tasks::SaveOneSignalIdTask::Execute, "Show Notification Popup");
  }

  /// What is said only once waits until the player has closed what they have opened meanwhile.
  void AddNews(std::function<Task<>()> tell, std::string_view name = {}) {
    _tasks.AddTask([this, tell = std::move(tell), name]() -> Task<> {
      co_await Quiet();
      co_await tell().Ended();
      if (name.empty()) co_return;
      QtrLogger::Info(Qorvel::Core::Format("[LobbyController]:: {0} Task Completed", name));
    });
  }

  Task<> Quiet() {
    co_await Until([] { return Qtr::Popups::PopupSystem::Current().IsQuiet() && !IsBeingLeft(); });
  }

  /// Then its popups have closed by themselves, and the player has no time for others.
  static bool IsBeingLeft() { return !SceneLoadingSystem::Current().StaysIn(Scenes::Lobby); }

  /// Players who have just reached the leagues also see the table.
  Task<> ShowLeagueWelcome() {
    const bool is_welcomed = co_await Tasks::ShowLeagueWelcomePopupTask::Execute();
    co_await Tasks::ShowLeagueTutorialTask::Execute();
    if (is_welcomed && !IsBeingLeft() && co_await Systems::FetchLeagueLeaderboard()) {
      co_await Tasks::ShowLeagueTask::Execute();
    }
  }

  void AddLeagueEnd() {
    _tasks.AddTask(Systems::FetchLeagueRewardData);
    _tasks.AddTask(Tasks::ShowLeagueEndPopupTask::Execute);
  }

  Task<> ShowEpisodeUnlock() {
    auto& episodes = Data::EpisodesModel::Current();
    if (!episodes.IsEpisodeIncreased()) co_return;
    SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(0);
    co_await ShowNewBook().Ended();
    SignalBus::Get<Config::ShowBookTransitionCompleteSignal>().Emit();
    co_await Delay(0.8s);
    co_await Quiet();
    _bird->SetActive(false);  // it comes to the front
    co_await _chest->Show(episodes.EpisodeUnlockInfo()).Ended();
    episodes.FetchEpisodeUnlockInfo();  // not before: a lost connection opens the lobby anew
    _bird->SetActive(true);
  }

  Task<> ShowNewBook() {
    const bool is_first = Data::UserDataModel::Current().EpisodeIndex() == 1 &&
                          !FirstTimeConfig::IsDone(FirstTime::Book);
    if (!is_first) co_return co_await _book->ShowNewEpisode();
    const Ref<Image> book = _book->Book();
    Tween::ShakeRotation(book->Owner(), 7, 2s);
    const Ref<FirstBookView> opening = _first_book.MakeHidden(Owner()).Get<FirstBookView>();
    const Task<> pictures = Drawing::Prepare(opening->Owner());
    static constexpr std::array Surprise{Line{Guide::Girl, "Talk/book_girl"}};
    co_await _talk->Hold(Surprise);
    co_await pictures;
    co_await Quiet();
    co_await opening->Open(book);
    FirstTimeConfig::SetDone(FirstTime::Book);
    opening->Owner().Destroy();
  }

  Task<> ShowFirstTimeStreak() {
    if (FirstTimeConfig::IsDone(FirstTime::Streak)) co_return;
    if (!Data::StreakModel::Current().IsStreakActive()) co_return;
    FirstTimeConfig::SetDone(FirstTime::Streak);
    // The bird speaks of the streak's button: it is lit, and lies in front of the dusk.
    SignalBus::Get<Config::StreakModeUpdateSignal>().Emit();
    _streak->SetSorting(Sorting{SortingLayer::UI, 1});
    const float darkness = _dusk->Alpha();
    _dusk->SetAlpha(0);
    _dusk->Owner().SetActive(true);
    Tween::Fade(*_dusk, darkness, 0.25s);
    _bird->SetActive(false);  // it comes to the front
    _streak_news->Say(Texts::Current().Get("Lobby/first_streak"));
    co_await Delay(1s);
    const auto is_read = [end = Clock::Current().Time() + 2s] {
      return Clock::Current().Time() >= end || Touches::Current().Count() > 0;
    };
    co_await Until(is_read);
    _streak_news->Hush();
    _bird->SetActive(true);
    co_await Tween::Fade(*_dusk, 0, 0.25s);
    _dusk->Owner().SetActive(false);
    _streak->SetSorting({});
  }

  Task<> EnablePlay() {
    _play->SetInteractable(true);
    AnswerPlay();
    SignalBus::Get<Config::LobbyTasksCompleteSignal>().Emit();
    return Task<>::Done();
  }

  void AnswerPlay() {
    _clicks = _play->OnClick([this] { ChooseBoosters(); });
  }

  Task<> ChooseBoosters() {
    using namespace Popup;
    _clicks.End();
    _tasks.Pause();  // whatever is new now can wait until after the match
    Tracking::PlayTrackingHelper::Play();
    Tracking::GameStartTrackingHelper::SetGameStartDirectory(
        Tracking::GameStartTrackingHelper::DirectoryPlayLobby);
    Tracking::PurchaseTrackingHelper::SetCallDomain(
        Tracking::PurchaseTrackingHelper::PurchaseCallDomain::Boosters);
    const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<BoosterSelection>(
        "Popup - Booster Selection", Qtr::Popups::Above, CancelOnDestroy());
    // Without a popup, the boosters stay as they were chosen last.
    const auto answer = popup ? co_await popup->Answer() : BoosterSelectionAnswer::Play;
    if (answer == BoosterSelectionAnswer::Play) {
      SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::MatchMake);
      Tracking::PlayTrackingHelper::PlayNow(Tracking::PlayNowState::Lobby);
    } else if (!IsBeingLeft()) {
      _tasks.Resume();
      AnswerPlay();
    }
  }

  Ref<Button> _play = Child("Play");
  Ref<BookView> _book = Child("PlayPage");
  Ref<TableTalk> _talk = Child("PlayPage");
  Template _first_book = Child("FirstBook");
  Ref<EpisodeChestView> _chest = Child("EpisodeChest");
  Ref<Image> _dusk = Child("Dusk");
  Ref<Object> _bird = Child("PlayPage/Bird");
  Ref<Canvas> _streak = Child("Streak");
  Ref<SpeechBubble> _streak_news = Child("StreakNews");
  Handle _arrival;
  Handle _clicks;
  Qtr::Tasks::ContinuousTaskRunner _tasks;
};

const LayoutTag<LobbyController> Tag("LobbyController");

}  // namespace

}  // namespace Glintara::Views::Lobby
