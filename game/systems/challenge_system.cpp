/*
 * Leads two friends from a challenge to their match. Challenges that arrive are queued in
 * `Receive` and shown one by one by `OfferChallenges`; a table from the server starts `SitDown`,
 * which goes on to `SelectBoosters`, and `StartMatch` changes to the game. These coroutines
 * overlap, so they share stop sources: `_end` for the life of the system, `_end_of_challenge` for
 * the open question, `_table` for the current table. After a wait they look at their token before
 * they touch the members again.
 */
#include "game/systems/challenge_system.h"

#include <algorithm>
#include <utility>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/duel/game_manager.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/friend_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/friends_system.h"
#include "game/systems/successful_response.h"
#include "game/systems/unseen_end.h"
#include "game/tracking/play_tracking_helper.h"

namespace Glintara::Systems {

using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using namespace Views::Popup;
using Engine::Task;
using Network::GameService;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

constexpr auto Name = "ChallengeSystem";

namespace {

// A lobby that is about to be left doesn't count, even while it is still the current scene.
bool IsInLobby() {
  return SceneLoadingSystem::Current().StaysIn(Scenes::Lobby);
}

}  // namespace

ChallengeSystem::ChallengeSystem() {
  auto& server = GameService::Current();
  _listening += server.RegisterForResponse<FriendChallengeResponse>(
      [this](const auto& challenge) { Receive(challenge); });
  _listening +=
      OnSuccessful<JoinChallengeResponse>(Name, [this](const auto& table) { SitDown(table); });
  // After a login the old table is gone. `_is_challenge_game` is set anew only if the server sends
  // a match that is still running; otherwise it keeps its value.
  _listening += OnSuccessful<AuthenticateResponse>(Name, [this](const auto& login) {
    ClearTable();
    if (login.GameState) _is_challenge_game = UnseenEnd::IsWithFriend();
  });
  // The table isn't cleared here but at the next login.
  _listening += server.OnDisconnected([this](auto) {
    _incoming_challenges.clear();
    _end_of_challenge.request_stop();
  });
}

ChallengeSystem::~ChallengeSystem() {
  // This one is stopped first. Ending the question can close its popup and so resume
  // `OfferChallenges`, which must then find that the system is going away.
  _end.request_stop();
  _end_of_challenge.request_stop();
  _table.request_stop();
}

void ChallengeSystem::SendChallengeRequest(std::int64_t friend_uid) {
  // For an unknown id nothing is sent and no signal is emitted, so listeners don't wait for an
  // outcome.
  if (!FriendsSystem::Current().TryGetFriendByUid(friend_uid)) {
    QtrLogger::Info(Format(
        "[ChallengeSystem]::Challenge Request Failed. Friend could not found. Friend UID : {0}",
        friend_uid));
    return;
  }
  QtrLogger::Info(Format("[ChallengeSystem]::Challenge Request Sent. FriendUID : {0}", friend_uid));
  GameService::Current().SendRequest(FriendChallengeRequest{.FriendUid = friend_uid});
  _challenged_friend = friend_uid;
  SignalBus::Get<Config::ChallengeRequestEnqueuedSignal>().Emit(friend_uid);
}

void ChallengeSystem::Receive(const FriendChallengeResponse& challenge) {
  if (!challenge.IsSuccessful()) return FailToChallenge(challenge);
  if (challenge.FriendUid == 0) return;  // the player's own challenge has been sent
  // Before the login has its answer, that was lost: a new connection will follow.
  if (!GameService::Current().IsLoggedIn()) return;
  // The same friend may be in the open question or still in the queue. `_challenge` has the id 0
  // when no question is open, and that id has been turned away above, so the comparison can't
  // match by accident.
  const bool has_asked = challenge.FriendUid == _challenge.UserId ||
                         std::ranges::count(_incoming_challenges, challenge.FriendUid,
                                            &ChallengePopupData::UserId) > 0;
  if (has_asked) return;

  if (!Data::UserConfigModel::IsEnabled(Data::UserConfigType::Challenge)) {
    QtrLogger::Info(
        "Challenge request automatically declined. User Config Challenge Enabled. False");
    // Nobody waits for this. The default `question` is a fresh source that no popup knows, so
    // stopping it closes nothing.
    Deny(challenge.FriendUid);
  } else if (!IsInLobby()) {
    Deny(challenge.FriendUid);
    QtrLogger::Info("[ChallengeSystem]::Challenge Request Skipped. User not in lobby scene.");
  } else {
    const auto* known = FriendsSystem::Current().TryGetFriendByUid(challenge.FriendUid);
    if (!known) {
      QtrLogger::Info(
          Format("[ChallengeSystem]::Friends could not found!.{0}", challenge.FriendUid));
    }
    // The name in the player's own list wins over the one in the message, which serves for people
    // who aren't in that list.
    _incoming_challenges.push_back(
        {.Name = known ? known->Name : challenge.Name.value_or(""), .UserId = challenge.FriendUid});
    // One loop at a time: if it is running, it takes up the new entry by itself when its turn
    // comes.
    if (!_is_offering) OfferChallenges(_end.get_token());
  }
}

void ChallengeSystem::FailToChallenge(const FriendChallengeResponse& failure) {
  QtrLogger::Info("[ChallengeSystem]::Challenge Failed.");
  // After challenges to 7 and then 8, a failure that names 7 is about 7, and one with the id 0 is
  // taken to be about 8.
  const std::int64_t user_id = failure.FriendUid != 0 ? failure.FriendUid : _challenged_friend;
  SignalBus::Get<Config::ChallengeRequestDequeuedSignal>().Emit(user_id);
  auto& friends = FriendsSystem::Current();
  if (failure.Error == Network::Socket::ErrorCodes::UserNotFound) friends.RefreshFriends();
  // The answer may come late. Players who have left the lobby meanwhile aren't bothered with it.
  const auto* challenged = friends.TryGetFriendByUid(user_id);
  if (!IsInLobby() || !challenged) return;
  FriendsPopupHelper::ShowFriendsTaskFailPopup(failure.Error, challenged->Name);
}

// `question` shares its state with the source of the question that was answered.
// `_end_of_challenge` is replaced for the next one, so a late answer finds its own question ended
// and leaves the next alone.
Task<> ChallengeSystem::Accept(std::stop_source question) {
  QtrLogger::Info(
      Format("[ChallengeSystem]::Challenge Request Accepted. Friend UID : {0}", _challenge.UserId));
  const auto accepted = co_await GameService::Current().Ask<ChallengeAcceptedResponse>(
      AcceptChallengeRequest{.FriendUid = _challenge.UserId});
  if (question.stop_requested()) co_return;
  if (accepted && accepted->IsSuccessful()) {
    _incoming_challenges.clear();
  } else if (accepted) {
    _explanation = FriendsPopupHelper::ShowChallengeOverPopup(accepted->Error, _challenge.Name);
  }
  // Comes after `_explanation` is set, because it lets `OfferChallenges` go on, which waits for
  // the explanation before it shows the next challenge.
  question.request_stop();
}

Task<> ChallengeSystem::Deny(std::int64_t friend_uid, std::stop_source question) {
  QtrLogger::Info(
      Format("[ChallengeSystem]::Challenge Request Denied. Friend UID : {0}", friend_uid));
  const auto denied = co_await GameService::Current().Ask<ChallengeDeniedResponse>(
      DenyChallengeRequest{.FriendUid = friend_uid});
  if (denied && !denied->IsSuccessful()) {
    QtrLogger::Info("[ChallengeSystem]::Challenge Deny Failed!.");
  }
  question.request_stop();
}

Task<> ChallengeSystem::OfferChallenges(std::stop_token end) {
  _is_offering = true;
  while (!_incoming_challenges.empty()) {
    // A stopped source stays stopped. Without a new one, the next question would be over before it
    // opened.
    _end_of_challenge = {};
    _challenge = std::move(_incoming_challenges.front());
    _challenge.IsOver = _end_of_challenge.get_token();
    _incoming_challenges.pop_front();
    const auto popup = co_await PopupSystem::Current().ShowPopup<Challenge>(
        "Popup - Challenge", _challenge, Qtr::Popups::Above);
    if (end.stop_requested()) co_return;
    if (popup) {
      const Engine::Handle answering = popup->OnAnswer([this](ChallengeAnswer answer) {
        answer == ChallengeAnswer::Accept ? Accept(_end_of_challenge)
                                          : Deny(_challenge.UserId, _end_of_challenge);
      });
      co_await popup->Closed();
    } else if (!_challenge.IsOver.stop_requested()) {
      // There is no popup to answer, and nothing else has ended the question, so the friend is
      // told no instead of being left waiting.
      Deny(_challenge.UserId);
    }
    if (end.stop_requested()) co_return;
    // Back to the id 0: `SitDown` waits for that, and the same friend can ask again.
    _challenge = {};
    co_await _explanation;
    if (end.stop_requested()) co_return;
  }
  _is_offering = false;
}

Task<> ChallengeSystem::SitDown(JoinChallengeResponse table) {
  // `Update` is called only in the lobby, because the condition below stops at its first half. A
  // table that comes during another game therefore leaves that game's data as it is.
  auto& match = Data::GameManager::Current();
  // The server doesn't know that players may have left the lobby to learn how to play.
  if (!IsInLobby() ||
      !match.Update(table, Data::UserDataModel::Current().UserId()).IsSuccessful()) {
    GameService::Current().SendRequest(LeaveTableRequest());
    co_return;
  }
  ClearTable();  // in case the player sits at another table
  // Must follow `ClearTable`, which stops the old source. What still waits at the old table keeps
  // the old token and gives up.
  _table = {};
  _is_active = true;
  _choice_ends_at =
      Engine::Clock::Current().RealTime() + Engine::Seconds(table.ChoiceTimeInSeconds);
  _has_chosen_boosters = false;
  _has_left = false;
  _incoming_challenges.clear();
  const std::stop_token end = _table.get_token();
  _at_table += OnSuccessful<StartGameResponse>(
      Name, [this, end](const auto& match) { StartMatch(match, end); });
  _at_table += OnSuccessful<LeaveTableResponse>(Name, [this](const auto&) {
    ClearTable();
    SignalBus::Get<Config::FriendsChallengeCancelledSignal>().Emit();
    // The screen where they wait may still be opening. It would find them a stranger.
    if (!IsInLobby()) SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Lobby);
    // Set by `LeaveTable`. Whoever left of their own accord needn't read that there is no duel.
    if (_has_left) return;
    const auto& match = Data::GameManager::Current().Data();
    FriendsPopupHelper::ShowNoDuel(match.TheirPlayerInfo().Name.value_or(""));
  });
  // The table may come while the question is still open. It is ended, and the boosters wait until
  // `OfferChallenges` has let go of it.
  _end_of_challenge.request_stop();
  co_await Engine::Until([this] { return _challenge.UserId == 0; }, end);
  if (!end.stop_requested()) co_await SelectBoosters(end);
}

Task<> ChallengeSystem::SelectBoosters(std::stop_token end_of_table) {
  const auto popup = co_await PopupSystem::Current().ShowPopup<BoosterSelection>(
      "Popup - Booster Selection", Qtr::Popups::Above);
  // The table ended while the popup was opening. `ClearTable` couldn't dismiss it, because
  // `_booster_selection` wasn't set yet, so it is done here.
  if (end_of_table.stop_requested()) {
    if (popup) popup->Dismiss();
    co_return;
  }
  _booster_selection = popup;
  if (popup) popup->ShowTimeLeft(_choice_ends_at);
  // Without a popup the player can't choose, so this counts as leaving.
  const auto choice = popup ? co_await popup->Answer() : BoosterSelectionAnswer::Exit;
  if (end_of_table.stop_requested()) co_return;
  if (choice != BoosterSelectionAnswer::Play) co_return LeaveTable();

  const auto select = [] {
    return GameService::Current().Ask<SelectBoosterResponse>(
        SelectBoosterRequest::With(Data::BoostersModel::Current().Selected()));
  };
  if (!GameService::Current().IsLoggedIn()) co_return;  // the new login leads the player elsewhere
  // Noted before the request goes out: if the connection breaks and the match begins unseen, the
  // next login asks `UnseenEnd` whether it is with a friend.
  UnseenEnd::RememberSearch();
  auto selection = select();
  Tracking::PlayTrackingHelper::PlayNow(Tracking::PlayNowState::Challenge);
  const auto selected = co_await std::move(selection);
  if (end_of_table.stop_requested() || !selected) co_return;  // the connection was lost
  if (!selected->IsSuccessful()) {
    ShowSorry("Friends/unexpected_error");
    co_return LeaveTable();
  }
  // Set before the change of scene, because `StartMatch` reads it to know that it must wait for
  // that scene.
  _has_chosen_boosters = true;
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::MatchMake);
  while (true) {  // the friend may leave unheard: then this is refused, and leads out
    co_await Engine::Delay(GameService::AnswerTime, end_of_table);
    co_await select();
  }
}

// The parameters are copies on purpose: `ClearTable` below removes the listener that passed them
// in, while this is still running.
Task<> ChallengeSystem::StartMatch(StartGameResponse match, std::stop_token end_of_table) {
  if (!Data::GameManager::Current().Update(match).IsSuccessful()) {
    GameService::Current().SendRequest(LeaveTableRequest());
    co_return;
  }
  const auto is_scene_ready = [this] {
    const auto& scenes = SceneLoadingSystem::Current();
    // If the match begins before the boosters are chosen, the current scene will do, as long as it
    // isn't changing.
    const bool is_expected =
        !_has_chosen_boosters || scenes.CurrentSceneName() == Scenes::MatchMake;
    return is_expected && !scenes.IsTransitioning();
  };
  co_await Engine::Until(is_scene_ready, end_of_table);
  co_await Engine::EndOfFrame();
  if (end_of_table.stop_requested()) co_return;
  // Set before `ClearTable` resets `_is_active`, so that `RivalName` treats the rival as a friend
  // throughout.
  _is_challenge_game = true;
  ClearTable();
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Game);
}

std::string ChallengeSystem::RivalName() const {
  const auto& rival = Data::GameManager::Current().Data().TheirPlayerInfo();
  const std::string name = rival.Name.value_or("");
  const bool is_friend = _is_active || _is_challenge_game;
  return is_friend ? name : FriendsSystem::Current().ShownName(rival.UserId, name);
}

void ChallengeSystem::LeaveTable() {
  _has_left = true;
  // The table is cleared when the answer arrives, by the listener that `SitDown` has added.
  GameService::Current().Ask<LeaveTableResponse>(LeaveTableRequest());
}

void ChallengeSystem::ClearTable() {
  // The token is stopped before the popup is dismissed. `SelectBoosters` wakes up from the
  // dismissal, and would otherwise take it for the player's choice and leave the table.
  _table.request_stop();
  _at_table.Clear();
  _is_active = false;
  if (_booster_selection) _booster_selection->Dismiss();
}

}  // namespace Glintara::Systems
