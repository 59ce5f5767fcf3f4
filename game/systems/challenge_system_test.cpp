/*
 * Plays challenges from the first question to the match against a scripted server, with real
 * popups and scenes in small layouts. `Hear` delivers a server message, `HasSent` looks for a
 * request, and helpers such as `Challenger` and `Message` read what is on the screen. Time passes
 * only when the main loop is run, which several helpers do themselves, so the order of calls in a
 * test is also its timeline.
 */
#include "game/systems/challenge_system.h"

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/touch/touches.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/friend_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/friends_system.h"
#include "game/systems/systems_fixture.h"
#include "game/systems/unseen_end.h"

namespace Glintara::Systems {
namespace {

using namespace std::chrono_literals;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using testing::ElementsAre;
using testing::IsEmpty;
using Views::Popup::BoosterSelection;
using Views::Popup::BoosterSelectionAnswer;

// Starts out in the lobby and logged in, with the system under test as its last member, so that it
// is destroyed before the friends and the touches it works with.
class ChallengeSystemTest : public SystemsFixture {
 protected:
  ChallengeSystemTest() {
    drawing.SetWatched(false);
    assets.Write("layouts/Popup - Challenge.xml", R"(
      <Challenge>
        <Text name="Name"/>
        <Text name="Dialogue"/>
        <Button name="Accept" offset="0 200" size="100 100"/><Object name="Waiting"/>
        <Button name="Decline" size="100 100"/>
      </Challenge>)");
    assets.Write("layouts/Popup - Booster Selection.xml", R"(
      <BoosterSelection>
        <Button name="Play"/><Button name="Close"/>
        <TimeLeft active="false"><Text name="Seconds"/></TimeLeft>
      </BoosterSelection>)");
    for (const char* scene : {"LobbyScene", "MatchMakeScene", "GameScene"}) {
      assets.Write(std::string("layouts/") + scene + ".xml", "<Object/>");
    }
    // Takes the place of the game's own scene changes: the signal really loads the scene, so
    // `StartMatch` can wait for it and a change of scene shows in `scenes`.
    noting += Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().AddListener(
        [this](const std::string& scene) { scenes.LoadAndShowScene(scene); });
    // Challenges are declined outside the lobby and dropped before the login, so both are needed
    // before a test begins. The user id 1 is the one that `SitDown` lists among the players.
    Show("LobbyScene");
    user.Update(Network::Rest::Response::WebLoginResponse{.UserId = 1});
    LogIn();
  }

  void LogIn() {
    server.LogIn("s3cret");
    Hear(AuthenticateResponse());
  }

  void Show(const char* scene) {
    scenes.LoadAndShowScene(scene);
    main.Run(0.1s);
  }

  void Challenge(std::int64_t user_id, const char* name) {
    FriendChallengeResponse challenge;
    challenge.FriendUid = user_id;
    challenge.Name = name;
    Hear(challenge);
  }

  template <class T>
  T* Popup() {
    // Half a second lets a popup open or close. Every look at the screen therefore moves the
    // clock, which matters to tests that count seconds or catch a popup while it opens.
    main.Run(0.5s);
    const auto popup = popups.CurrentPopup();
    return popup ? dynamic_cast<T*>(popup.Get()) : nullptr;
  }
  std::string Challenger() {
    // The name is empty if something other than a challenge is on top, so the tests also use this
    // to see that nobody is asked.
    const auto* popup = Popup<Views::Popup::Challenge>();
    return popup ? popup->Owner().Child("Name")->Get<Engine::Text>()->GetText() : "";
  }
  /// The server has heard that the player has declined.
  void ConfirmDenial(std::int64_t user_id) {
    ChallengeDeniedResponse denied;
    denied.FriendUid = user_id;
    Hear(denied);
  }
  /// "Accept" or "Decline".
  void Answer(const char* button) {
    // Needs an open challenge, since the popup isn't checked for null.
    Testing::Tap(*Popup<Views::Popup::Challenge>()->Owner().Child(button));
    main.Run(0.1s);
  }

  void SitDown(int choice_time = 0) {
    JoinChallengeResponse table;
    // The name differs from the "Mira" in the list of friends, so a test can tell whether a name
    // came from the table or from the list.
    table.Players = {{.UserId = 1}, {.UserId = 7, .Name = "Mira Lind"}};
    table.ChoiceTimeInSeconds = choice_time;
    Hear(table);
  }

  static StartGameResponse Match() {
    StartGameResponse match;
    match.Board = std::vector<int>(64, 10000000);
    match.SelectedBoosters = {{Core::Match3::EBoosterType::Ice, {}, {}}, {{}, {}, {}}};
    match.ActivationCosts = {{3, 3, 4}, {3, 3, 4}};
    return match;
  }

  /// What the message box on top says.
  std::string Message() {
    const auto* box = Popup<Views::Popup::InfoPopup>();
    return box ? box->Owner().Child("Message")->Get<Engine::Text>()->GetText() : "";
  }

  Engine::Touches touches{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  // The list is at hand at once, but stays unknown until a test calls `Initialize`. Until then
  // names come from the messages.
  FriendsSystem friends{[] {
    return Engine::Task<std::optional<std::vector<Data::FriendModel>>>::Done(
        std::vector<Data::FriendModel>{{.UserId = 7, .Name = "Mira"},
                                       {.UserId = 8, .Name = "Noah"}});
  }};
  ChallengeSystem challenges;
};

TEST_F(ChallengeSystemTest, NobodyIsAskedOnTheWayToTheNextScene) {
  // The change takes five seconds, so the challenge arrives while it is under way.
  scenes.LoadAndShowScene("MatchMakeScene", 5s);
  Challenge(7, "Mira");
  EXPECT_TRUE(HasSent(DenyChallengeRequest{.FriendUid = 7}));
  EXPECT_EQ(Challenger(), "");
}

TEST_F(ChallengeSystemTest, ThoseThatComeTogetherAreShownOneAfterTheOther) {
  Challenge(7, "Mira");
  Challenge(8, "Noah");
  Challenge(9, "Sam");
  // Mira's question is open and Noah is in the queue, so both repeats are dropped: one matches
  // `_challenge`, the other the queue. Three questions remain.
  Challenge(7, "Mira");
  Challenge(8, "Noah");
  EXPECT_EQ(Challenger(), "Mira");
  Answer("Decline");
  EXPECT_TRUE(HasSent(DenyChallengeRequest{.FriendUid = 7}));
  EXPECT_EQ(Challenger(), "Mira") << "until the server has heard it";
  ConfirmDenial(7);
  EXPECT_EQ(Challenger(), "Noah");

  Answer("Accept");
  EXPECT_TRUE(HasSent(AcceptChallengeRequest{.FriendUid = 8}));
  // An acceptance that fails leaves the queue alone but puts an explanation first, so Sam's
  // challenge appears after that has been dismissed.
  ChallengeAcceptedResponse too_late;
  too_late.Error = Network::Socket::ErrorCodes::UserNotFound;
  Hear(too_late);
  EXPECT_EQ(Message(), "Noah gave up");
  Popup<Views::Popup::InfoPopup>()->Dismiss();
  EXPECT_EQ(Challenger(), "Sam");
  Answer("Decline");
  ConfirmDenial(9);
  EXPECT_EQ(Challenger(), "") << "each is shown once";
}

TEST_F(ChallengeSystemTest, WhoeverDeclinesIsAskedNoMoreEvenIfTheServerRefuses) {
  Challenge(7, "Mira");
  Answer("Decline");
  // Even a refused denial ends the question; otherwise the player would be stuck with it.
  ChallengeDeniedResponse refusal;
  refusal.Error = Network::Socket::ErrorCodes::Unknown;
  Hear(refusal);
  EXPECT_EQ(Challenger(), "");
}

TEST_F(ChallengeSystemTest, AFriendWhoIsGoneUnheardIsntWaitedForForEver) {
  SitDown();
  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Play);
  main.Frame();
  Hear(SelectBoosterResponse());
  // Just over one `AnswerTime`, so the loop at the end of `SelectBoosters` has asked once more,
  // and the refusal answers that second request.
  main.Run(Network::GameService::AnswerTime + 0.1s);
  SelectBoosterResponse refusal;
  refusal.Error = Network::Socket::ErrorCodes::NotInTable;
  Hear(refusal);
  main.Run(0.1s);
  // One attempt for the login in the fixture, and one for the new connection that follows the
  // refusal.
  EXPECT_EQ(servers.Attempts().size(), 2u) << "the next login leads to the lobby";
}

TEST_F(ChallengeSystemTest, WhatThePlayerWasBusyWithIsStillThereAfterwards) {
  // Stands for whatever the player had open. Challenges are shown above it, and mustn't replace
  // it.
  popups.ShowPopup<Views::Popup::BoosterSelection>("Popup - Booster Selection");
  main.Run(0.5s);
  Challenge(7, "Mira");
  Answer("Decline");
  ConfirmDenial(7);
  EXPECT_EQ(Challenger(), "");
  EXPECT_TRUE(Popup<Views::Popup::BoosterSelection>());
}

TEST_F(ChallengeSystemTest, CanBeAnsweredAgainWhenTheServerKeepsSilent) {
  Challenge(7, "Mira");
  Answer("Accept");
  const std::string accepted = servers.Received();
  // A tap while the first answer is under way sends nothing, so what the server received stays the
  // same. After three seconds the buttons work again.
  Answer("Decline");
  EXPECT_EQ(servers.Received(), accepted);
  main.Run(3s);
  Answer("Decline");
  EXPECT_TRUE(HasSent(DenyChallengeRequest{.FriendUid = 7}));
}

TEST_F(ChallengeSystemTest, ASecondAnswerToASlowServerConcernsNobodyElse) {
  Challenge(7, "Mira");
  Challenge(8, "Noah");
  // Each pass waits a little over three seconds, after which the popup can be answered again. So
  // two denials are under way for one question.
  for (int i = 0; i < 2; ++i) {
    Answer("Decline");
    main.Run(3.1s);
  }
  ConfirmDenial(7);
  EXPECT_EQ(Challenger(), "Noah");
  // This answers the second denial of Mira's challenge. It holds the source of her question, which
  // has ended already, so Noah's stays open.
  ConfirmDenial(7);
  EXPECT_EQ(Challenger(), "Noah");

  for (int i = 0; i < 2; ++i) {
    Answer("Accept");
    main.Run(3.1s);
  }
  Hear(ChallengeAcceptedResponse());
  SitDown();
  EXPECT_NE(Popup<BoosterSelection>(), nullptr);
  // The second acceptance fails after the first has succeeded. It finds its question ended and
  // returns before it can show an explanation over the boosters.
  ChallengeAcceptedResponse second;
  second.Error = Network::Socket::ErrorCodes::UserNotFound;
  Hear(second);
  EXPECT_NE(Popup<BoosterSelection>(), nullptr) << "nobody reads that Noah has gone";
}

TEST_F(ChallengeSystemTest, WhoeverChallengesTwoFriendsReadsWhoRefuses) {
  Note<Config::ChallengeRequestDequeuedSignal>("fails with");
  friends.Initialize();
  challenges.SendChallengeRequest(7);
  challenges.SendChallengeRequest(8);
  // The last friend challenged is 8, but the refusal names 7, and the name in the message wins.
  FriendChallengeResponse refusal;
  refusal.Error = ChallengeErrors::FriendRefuses;
  refusal.FriendUid = 7;
  Hear(refusal);
  EXPECT_THAT(notes, ElementsAre("fails with 7"));
  EXPECT_EQ(Message(), "Mira refuses");
}

TEST_F(ChallengeSystemTest, WhoeverChallengesInVainReadsWhy) {
  Note<Config::ChallengeRequestEnqueuedSignal>("asks");
  Note<Config::ChallengeRequestDequeuedSignal>("fails with");
  friends.Initialize();
  struct Failure {
    int error;
    const char* message;
  };
  for (const auto& [error, message] :
       {Failure{Network::Socket::ErrorCodes::UserNotFound, "Mira left"},
        {ChallengeErrors::FriendRefuses, "Mira refuses"},
        {ChallengeErrors::FriendIsBusy, "playing"},
        {Network::Socket::ErrorCodes::Unknown, "?"}}) {
    challenges.SendChallengeRequest(7);
    EXPECT_TRUE(HasSent(FriendChallengeRequest{.FriendUid = 7}));
    // No friend is named, so the id in the signal and the name in the message come from the last
    // challenge sent.
    FriendChallengeResponse failure;
    failure.Error = error;
    Hear(failure);
    EXPECT_EQ(Message(), message);
    EXPECT_THAT(TakeNotes(), ElementsAre("asks 7", "fails with 7"));
    popups.CurrentPopup()->Dismiss();
    main.Run(0.5s);
  }

  challenges.SendChallengeRequest(7);
  // The player has left the lobby before the refusal comes, so it is kept from them.
  Show("GameScene");
  FriendChallengeResponse late_refusal;
  late_refusal.Error = ChallengeErrors::FriendRefuses;
  Hear(late_refusal);
  EXPECT_EQ(Message(), "") << "in the middle of a match";
}

TEST_F(ChallengeSystemTest, ArrivesOnlyInTheLobbyAndWhereItIsWelcome) {
  config.Toggle(Data::UserConfigType::Challenge, false);
  Challenge(7, "Mira");
  EXPECT_TRUE(HasSent(DenyChallengeRequest{.FriendUid = 7}));
  config.Toggle(Data::UserConfigType::Challenge, true);
  // The id 0 is the server's word that the player's own challenge has been sent, and opens no
  // question.
  Challenge(0, "");
  Show("GameScene");
  Challenge(8, "Noah");
  EXPECT_TRUE(HasSent(DenyChallengeRequest{.FriendUid = 8}));
  EXPECT_EQ(Challenger(), "");
}

TEST_F(ChallengeSystemTest, LeadsFromTheTableToTheMatch) {
  using Core::Match3::EBoosterType;
  Challenge(7, "Mira");
  Challenge(8, "Noah");
  Answer("Accept");
  Hear(ChallengeAcceptedResponse());
  SitDown();
  EXPECT_TRUE(challenges.ChallengeActive());

  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Play);
  main.Frame();
  EXPECT_TRUE(HasSent(SelectBoosterRequest{.AttackBooster = static_cast<int>(EBoosterType::Ice),
                                           .ScoreBooster = static_cast<int>(EBoosterType::Hammer),
                                           .DefenseBooster = 1}));
  // The match follows right behind this answer, so `StartMatch` has to hold it back until
  // "MatchMakeScene" is shown.
  servers.Send(
      Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(SelectBoosterResponse())));
  Hear(Match());
  main.Run(0.5s);
  EXPECT_EQ(scenes.CurrentSceneName(), "GameScene");
  EXPECT_TRUE(challenges.ChallengeGame());
  // The list would say "Mira". The full name comes from the table, because a match from a
  // challenge doesn't consult the list.
  EXPECT_EQ(challenges.RivalName(), "Mira Lind") << "a friend, though the list isn't fetched yet";
  EXPECT_FALSE(challenges.ChallengeActive());
  EXPECT_EQ(match.Data().SelectedBoosters[0].Attack, Core::Match3::EBoosterType::Ice);
  EXPECT_EQ(popups.CurrentPopup(), nullptr) << "Noah's challenge is forgotten";

  // Puts the memory of the match in place and clears the flag, so only the login with a running
  // match can set it again.
  UnseenEnd::Remember();
  challenges.ResetChallengeGame();  // as if the game had been started anew
  Hear(AuthenticateResponse{.GameState = Network::Socket::Response::ReconnectData()});
  EXPECT_EQ(challenges.RivalName(), "Mira Lind");
}

TEST_F(ChallengeSystemTest, AFriendsMatchIsKnownAfterALoginThoughNobodyHasSeenItBegin) {
  // `StartGameResponse` never arrives here. Tapping "Play" has called `RememberSearch` while the
  // table was active, and that is enough for the login to know the match.
  SitDown();
  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Play);
  main.Frame();
  Hear(AuthenticateResponse{.GameState = Network::Socket::Response::ReconnectData()});
  EXPECT_TRUE(challenges.ChallengeGame());

  // A further search during a match with a friend mustn't make the next login forget that it is
  // one.
  UnseenEnd::RememberSearch();  // for a rematch
  Hear(AuthenticateResponse{.GameState = Network::Socket::Response::ReconnectData()});
  EXPECT_TRUE(challenges.ChallengeGame());
}

TEST_F(ChallengeSystemTest, WhoeverChoosesBoostersSeesHowMuchTimeIsLeft) {
  const auto clock = [this] { return Popup<BoosterSelection>()->Owner().Child("TimeLeft"); };
  SitDown();
  EXPECT_FALSE(clock()->IsShown()) << "an older server doesn't say";
  SitDown(10);
  // Each reading runs the loop for half a second. Of ten seconds about 9.5, 9, 8.5 and 8 are left,
  // the whole ones already slightly less, and the fraction is cut off.
  for (const char* seconds : {"09", "08", "08", "07"}) {
    EXPECT_EQ(clock()->Child("Seconds")->Get<Engine::Text>()->GetText(), seconds);
  }
  EXPECT_TRUE(clock()->IsShown());
}

TEST_F(ChallengeSystemTest, TheMatchMayBeginBeforeTheBoostersAreChosen) {
  Note<Config::ChangeSceneSignal>("to");
  SitDown();
  // Ends the first table along with its selection, and opens a new one. Had both gone on, the
  // notes or the popups below would show it.
  SitDown();  // at another table, or the server repeats itself
  EXPECT_NE(Popup<BoosterSelection>(), nullptr);
  Hear(Match());
  main.Run(0.5s);
  // Without chosen boosters the way leads straight from the lobby to the game, not through
  // "MatchMakeScene".
  EXPECT_THAT(notes, ElementsAre("to GameScene"));
  EXPECT_EQ(popups.CurrentPopup(), nullptr);
}

TEST_F(ChallengeSystemTest, NobodyIsOfferedAnyMoreWhenTheConnectionHasEnded) {
  Challenge(7, "Mira");
  Challenge(8, "Noah");
  EXPECT_EQ(Challenger(), "Mira");
  server.ForceDisconnect();
  EXPECT_EQ(Challenger(), "");

  server.Connect();
  main.Frame();
  // Connected but not logged in: the challenge is dropped without a denial.
  Challenge(7, "Mira");
  EXPECT_EQ(Challenger(), "") << "the answer to the login was lost";
  LogIn();
  Challenge(7, "Mira");
  // Asks for the popup directly, because `Challenger` would run the loop for half a second and let
  // it finish opening.
  EXPECT_TRUE(popups.CurrentPopup());
  server.ForceDisconnect();
  EXPECT_EQ(Challenger(), "") << "the question was still opening";
}

TEST_F(ChallengeSystemTest, AFriendWhoAcceptsLateLeavesTheFirstDuelAlone) {
  challenges.SendChallengeRequest(7);
  match.SetSessionAsTutorial();  // "how to play", from the lobby
  Show("GameScene");
  SitDown();
  EXPECT_TRUE(HasSent(LeaveTableRequest()));
  // The table is turned down before `Update`, so the scripted duel keeps its data.
  EXPECT_TRUE(match.IsScripted());
  EXPECT_EQ(Popup<BoosterSelection>(), nullptr);
}

TEST_F(ChallengeSystemTest, EndsForBothWhenOneLeaves) {
  Note<Config::FriendsChallengeCancelledSignal>("cancelled");
  Note<Config::ChangeSceneSignal>("to");
  SitDown();
  // The reference becomes empty when the popup is destroyed, which is checked below.
  const Engine::Ref<BoosterSelection> selection = Popup<BoosterSelection>();
  Hear(LeaveTableResponse());
  EXPECT_FALSE(challenges.ChallengeActive());
  EXPECT_EQ(Message(), "no Mira Lind");
  EXPECT_FALSE(selection);
  // The player is still in the lobby, so no change of scene is asked for.
  EXPECT_THAT(TakeNotes(), ElementsAre("cancelled"));
  popups.ClearAndDismiss();

  SitDown();
  // No time is given to the selection to open. `SelectBoosters` gets its popup after the table has
  // ended, and must dismiss it itself.
  Hear(LeaveTableResponse());
  EXPECT_EQ(Popup<BoosterSelection>(), nullptr) << "it came while the table was left";
  popups.ClearAndDismiss();
  TakeNotes();

  SitDown();
  // Leads to `LeaveTable`, which notes that the player is the one who left, so the answer brings
  // no message.
  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Exit);
  main.Frame();
  EXPECT_TRUE(HasSent(LeaveTableRequest()));
  Hear(LeaveTableResponse());
  EXPECT_EQ(Message(), "") << "the player knows";
  TakeNotes();

  SitDown();
  EXPECT_NE(Popup<BoosterSelection>(), nullptr);
  // A login clears the table without the signals that a friend's leaving brings, hence the empty
  // notes.
  Hear(AuthenticateResponse());
  EXPECT_EQ(Popup<BoosterSelection>(), nullptr) << "the table was lost with the connection";
  EXPECT_FALSE(challenges.ChallengeActive());
  EXPECT_THAT(notes, IsEmpty());
}

TEST_F(ChallengeSystemTest, WhoeverHasJustTappedPlaySitsDownAtNoOtherTable) {
  // The lobby is still shown, but its end is settled, and that is enough to turn the table down.
  // The wish is kept in a variable so that it holds during the test.
  const auto wish = scenes.Wish({"MatchMakeScene"});  // its change begins in the next frame
  SitDown();
  EXPECT_TRUE(HasSent(LeaveTableRequest()));
  EXPECT_FALSE(challenges.ChallengeActive());
}

TEST_F(ChallengeSystemTest, WhoseConnectionIsLostAsTheyChooseBoostersReadsOfNoOtherFault) {
  SitDown();
  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Play);
  main.Frame();
  // The request for the boosters is still open. It ends without an answer, which must not be
  // reported like a refusal.
  servers.Cut();
  main.Run(1s);
  EXPECT_EQ(Message(), "");
}

/// There, a stranger would be found for them.
TEST_F(ChallengeSystemTest, NobodyGoesToATableThatTheFriendHasLeft) {
  // Holds the change to "MatchMakeScene" open, as the assertion below makes sure, so that the
  // friend leaves in the middle of it.
  drawing.SetPreparing(true);
  SitDown();
  Popup<BoosterSelection>()->Dismiss(BoosterSelectionAnswer::Play);
  main.Frame();
  Hear(SelectBoosterResponse());
  ASSERT_TRUE(scenes.IsTransitioning());
  Hear(LeaveTableResponse());
  main.Run(1s);
  // The player was on the way out of the lobby, so the end of the table sends them back there.
  EXPECT_EQ(scenes.CurrentSceneName(), "LobbyScene");
  EXPECT_EQ(Message(), "no Mira Lind");
}

}  // namespace
}  // namespace Glintara::Systems
