/*
 * Runs the offer of a rematch from the moment the view is enabled until it is closed, left or
 * accepted. OnEnable either shows at once why there is no offer, or subscribes to the server and
 * sets a deadline that OnUpdate watches. A filled _offered_until means that the offer stands, and
 * the code that resumes after a popup checks it again. Close ends the offer but keeps the
 * subscriptions, while Stop drops them too.
 */
#include "game/result/rematch_view.h"

#include "core/signals/signal_bus.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/popup_system.h"
#include "game/boosters/booster_selection.h"
#include "game/duel/game_manager.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/episodes_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/shell/sounds/audio_player.h"
#include "game/systems/game_end_state_system.h"
#include "game/systems/unseen_end.h"
#include "game/tracking/match_tracking.h"
#include "game/tracking/play_tracking_helper.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using namespace std::chrono_literals;
using Data::GameManager;
using Network::GameService;

const LayoutTag<RematchView> Tag("RematchView");

namespace {

/// After such a match the lobby has something to show, so there is no rematch.
bool HasReachedEpisodeOrLeague() {
  // Compares the state from before the match with the user's data now. For a league, all episodes
  // must be finished and the trophies from before must still have been below the maximum, so later
  // league matches don't count.
  const auto& before = Systems::GameEndStateSystem::Current();
  const auto& user = Data::UserDataModel::Current();
  return user.EpisodeIndex() > before.LastEpisodeIndex() ||
         (user.HasFinishedAllEpisodes() &&
          before.LastTrophyCount() < Data::EpisodesModel::Current().GetMaxTrophy());
}

}  // namespace

void RematchView::OnEnable() {
  const GameManager& match = GameManager::Current();
  if (match.InTutorial()) {
    Owner().SetActive(false);
  } else if (match.DidPlayerLeaveTable()) {
    Close("Lobby/you_left");
  } else if (match.DidEnemyLeaveTable()) {
    Close("Lobby/rival_left");
  } else if (HasReachedEpisodeOrLeague()) {
    LeaveTable();
  } else {
    Listen();
    // OnUpdate compares with the same real-time clock, and the countdown gets the same moment, so
    // both end together.
    _offered_until = Clock::Current().RealTime() + match.Data().RematchTime;
    _time_left->Run(*_offered_until);
  }
}

void RematchView::Stop() {
  _offered_until.reset();
  // Drops the click and server handlers together, so a StartGameResponse that comes later no
  // longer starts a match from here.
  UntilDisabled().Clear();
  _button->SetInteractable(false);
}

void RematchView::Listen() {
  auto& server = GameService::Current();
  UntilDisabled() += _button->OnClick([this] { ChooseBoosters(); });
  UntilDisabled() += server.RegisterForResponse<RematchResponse>([this](const auto& response) {
    if (response.IsSuccessful()) ShowThatRivalWaits();
  });
  UntilDisabled() += server.RegisterForResponse<StartGameResponse>(
      [this](const auto& start) { StartGame(start); });
  UntilDisabled() +=
      server.RegisterForResponse<EpisodeIncreasedResponse>([this](const auto& response) {
        if (response.IsSuccessful()) LeaveTable();
      });
  UntilDisabled() += server.RegisterForResponse<LeaveTableResponse>([this](const auto& response) {
    if (!response.IsSuccessful()) return;
    // Noted even when the offer is over, because OnEnable asks for it. The text changes only
    // during an offer, so an earlier reason for closing stays readable.
    GameManager::Current().SetDidEnemyLeaveTable(true);
    // Soon after the offer the table closes by itself.
    if (_offered_until) Close("Lobby/rival_left");
  });
}

void RematchView::ShowThatRivalWaits() {
  using namespace Systems::Audio;
  AudioPlayer::PlaySfx(SoundType::Rematch);
  _news->SetActive(true);
  _news->SetScale(0.6f);
  Tween::Scale(*_news, 1, 0.35s).SetEase(Ease::OutBack);
}

void RematchView::OnUpdate() {
  // Close empties the deadline, so this runs once for each offer.
  if (_offered_until && Clock::Current().RealTime() >= *_offered_until) {
    Close("Lobby/rematch_over");
  }
}

void RematchView::LeaveTable() {
  Close("Lobby/lobby_has_news");
  // Must come before the request: the handler for LeaveTableResponse takes a successful one as the
  // rival's leaving, and would note that for the player's own.
  Stop();
  GameService::Current().SendRequest(LeaveTableRequest());
  GameManager::Current().SetDidPlayerLeaveTable(true);
}

Task<> RematchView::ChooseBoosters() {
  using Popup::BoosterSelectionAnswer;
  Tracking::GameStartTrackingHelper::SetGameStartDirectory(
      Tracking::GameStartTrackingHelper::DirectoryRematch);
  // Keeps a second tap from opening another popup while this one is awaited.
  _button->SetInteractable(false);
  const auto boosters =
      co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Popup::BoosterSelection>(
          "Popup - Booster Selection", Qtr::Popups::Above, _offer.get_token());
  if (boosters && _offered_until) boosters->ShowTimeLeft(*_offered_until);
  // Without a popup, the boosters stay as they were chosen last.
  const auto answer = boosters ? co_await boosters->Answer() : BoosterSelectionAnswer::Play;
  // The offer may have run out, or been stopped, during either wait. Then nothing may be sent any
  // more.
  if (!_offered_until) co_return;
  // After Play the button stays disabled, so the player asks once. Any other answer gives it back.
  if (answer == BoosterSelectionAnswer::Play) {
    AskForRematch();
  } else {
    _button->SetInteractable(true);
  }
}

void RematchView::AskForRematch() {
  _label->SetKey("Lobby/wait");
  Systems::UnseenEnd::RememberSearch();
  auto& server = GameService::Current();
  server.SendRequest(RematchRequest());
  // The choice is read from the model at this moment, not from the popup's answer, so it also
  // works when no popup came up.
  server.SendRequest(SelectBoosterRequest::With(Data::BoostersModel::Current().Selected()));
  Tracking::PlayTrackingHelper::PlayNow(Tracking::PlayNowState::Rematch);
}

void RematchView::StartGame(const StartGameResponse& start) {
  GameManager& match = GameManager::Current();
  Data::LeagueModel::Current().CacheActiveMultiplier();
  match.Rematch();
  // A failed update closes the offer and stays in this scene. Only a successful one drops the
  // handlers and changes the scene.
  if (!match.Update(start).IsSuccessful()) return Close("Lobby/rematch_over");
  Stop();
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Game);
}

void RematchView::Close(const char* reason) {
  _offered_until.reset();
  _button->Owner().SetActive(false);
  _news->SetActive(false);
  _closed->SetKey(reason);
  // Comes last, since stop callbacks run inside request_stop: whatever resumes there already finds
  // the deadline empty.
  _offer.request_stop();
}

}  // namespace Glintara::Views::Game
