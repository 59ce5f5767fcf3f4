/*
 * Plays the search for a rival up to the change to the board, with the server's answers fed in by
 * `Hear` and the resulting signals noted as short words. The fixture signs in and opens the
 * screen, so a search is already running when a test starts; tests that need another beginning
 * destroy that screen first. `TakeNotes` also empties the notes, so each call sees only what is
 * new. Two tests run the tutorial's demos alone and check places at given times.
 */
#include <cmath>

#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/touch/touches.h"
#include "game/matchmaking/soft_tutorial.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/match_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/challenge_system.h"
#include "game/systems/friends_system.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Views::MatchMake {
namespace {

using namespace std::chrono_literals;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using testing::ElementsAre;
using testing::IsEmpty;

class MatchMakingTest : public Systems::SystemsFixture {
 protected:
  MatchMakingTest() {
    drawing.SetWatched(false);
    // The names are those that `BackgroundView` and `MatchMakeController` look up with `Child`, so
    // a new child there needs an element here.
    assets.Write("layouts/MatchMakeScene.xml", R"(
      <Canvas with="BackgroundView MatchMakeController">
        <Object name="Search"/>
        <Object name="Halves"><Object name="YourHalf"/><Object name="RivalHalf"/></Object>
        <Image name="Seam"/>
        <Object name="Badge"/><Particles name="Effects"/>
        <Object name="Front" with="CanvasGroup">
          <Object name="You">
            <Object name="Known"><Text name="Name"/><Text name="Trophies"/></Object>
          </Object>
          <Object name="Rival">
            <Object name="Glass"/><TimeLeft active="false"><Text name="Seconds"/></TimeLeft>
            <Object name="Known"><Text name="Name"/><Text name="Trophies"/></Object>
          </Object>
        </Object>
        <Button name="Exit" size="100 100"/>
      </Canvas>)");
    Network::Rest::Response::WebLoginResponse login;
    // The same id as the first player of `Table`, since the table is read for this user; the other
    // player is then the rival.
    login.UserId = 7;
    user.Update(login);
    Note<Config::MatchFoundSignal>("found");
    Note<Config::ChangeSceneSignal>("scene");
    // This signal also carries a delay, so it has a listener of its own. Both ways to change
    // scenes leave the same kind of note.
    noting +=
        Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneWithDelaySignal>().AddListener(
            [this](const std::string& scene, Engine::Seconds) {
              notes.push_back("scene " + scene);
            });
    server.LogIn("");
    // The login has to be answered before the scene is loaded. `Search` returns at once when
    // nobody is signed in, and there would be no request for the tests to answer.
    Hear(AuthenticateResponse());
    scenes.LoadAndShowScene(Scenes::MatchMake);
    screen_object = &stage.ActiveScene();
    main.Frame();
  }

  static JoinTableResponse Table() {
    JoinTableResponse table;
    table.Players = {{.UserId = 7, .Name = "Mira"}, {.UserId = -3, .Name = "Élodie Brun"}};
    return table;
  }
  static StartGameResponse Start() {
    StartGameResponse start;
    start.Board = std::vector<int>(64, 1);
    start.Weights = {1, 1, 1, 1, 1, 1};
    start.TotalTurnCount = 10;
    start.TurnsPerUser = 2;
    start.SelectedBoosters = {{{}, {}, {}}, {{}, {}, {}}};
    start.ActivationCosts = {{3, 3, 4}, {3, 3, 4}};
    return start;
  }

  // Makes a failed answer of any kind. The type is kept, so it still reaches whoever waits for
  // that response.
  template <class Response>
  static Response Refused(Response response, int error) {
    response.Error = error;
    return response;
  }

  // For tests whose search has failed. The lobby must not come before the message is dismissed, so
  // the first second may leave no note; earlier notes have to be taken before the call. The
  // `ASSERT` leaves only this function, and the test goes on after it.
  void ExpectErrorThenLobby() {
    main.Run(1s);
    EXPECT_THAT(TakeNotes(), IsEmpty());
    ASSERT_TRUE(popups.CurrentPopup());
    popups.CurrentPopup()->Dismiss();
    main.Run(1s);
    EXPECT_THAT(TakeNotes(), ElementsAre("scene LobbyScene"));
  }

  Engine::LocalHaptics haptics;
  Engine::Touches touches{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  Systems::FriendsSystem friends{{}};
  Systems::ChallengeSystem challenges;
  // Not owned here. It must not be used after `DestroyNow`, so tests that call that look at the
  // active scene or load their own.
  Engine::Object* screen_object = nullptr;
};

TEST_F(MatchMakingTest, LeadsToTheMatchWithTheRival) {
  EXPECT_TRUE(HasSent(MatchMakeRequest::With(boosters.Selected())));
  Hear(MatchMakeResponse());
  Hear(Table());
  EXPECT_FALSE(screen_object->Child("Exit")->IsShown());
  // Cancelled too late: the match begins all the same.
  Hear(Refused(CancelMatchMakeResponse(), 7));
  EXPECT_THAT(TakeNotes(), IsEmpty());
  Hear(Start());
  EXPECT_THAT(TakeNotes(), ElementsAre("found"));
  // A stranger's surname is cut to its first letter. Friends see the whole name, as
  // `FriendsWaitForTheirMatchInSightOfEachOther` expects.
  EXPECT_EQ(screen_object->Child("Rival/Known/Name")->Get<Engine::Text>()->GetText(), "Élodie B.");
  EXPECT_FALSE(screen_object->Child("Glass")->IsShown()) << "nobody is looked for any more";
  main.Run(0.1s);
  EXPECT_LT(screen_object->Child("YourHalf")->AnchoredPosition().x, 0) << "it comes from the left";
  EXPECT_GT(screen_object->Child("RivalHalf")->AnchoredPosition().x, 0);
  // This makes 2 s in all. The scene changes after `MeetingTime`, which is 1.6 s.
  main.Run(1.9s);
  EXPECT_THAT(TakeNotes(), ElementsAre("scene GameScene"));
}

TEST_F(MatchMakingTest, AFriendWhoAcceptsJustThenDoesNotEndTheSearch) {
  JoinChallengeResponse challenge;
  static_cast<JoinTableResponse&>(challenge) = Table();
  Hear(challenge);
  // Counted after the challenge, so that whatever the challenge itself has sent is left out.
  // `HasSent` alone would be no proof of a second request, as the fixture's search has sent the
  // same one.
  const std::size_t sent = servers.Received().size();
  Hear(Refused(MatchMakeResponse(), Network::Socket::ErrorCodes::AlreadyInTable));
  EXPECT_TRUE(server.IsConnected());
  EXPECT_GT(servers.Received().size(), sent);
  EXPECT_TRUE(HasSent(MatchMakeRequest::With(boosters.Selected())));
  Hear(MatchMakeResponse());
  Hear(Table());
  Hear(Start());
  EXPECT_THAT(TakeNotes(), ElementsAre("found"));
}

/// They are on their way to the lobby, and the server would go on looking for a rival.
TEST_F(MatchMakingTest, WhoeverCancelsAsAFriendAcceptsIsntFoundARival) {
  // The tap sets `_is_cancelling` and asks the server to cancel. That flag makes `Search` stop at
  // `AlreadyInTable` instead of asking again, so the count below stays the same.
  Testing::Tap(*screen_object->Child("Exit"));
  main.Run(0.1s);
  EXPECT_TRUE(HasSent(CancelMatchMakeRequest()));
  JoinChallengeResponse challenge;
  static_cast<JoinTableResponse&>(challenge) = Table();
  Hear(challenge);
  const std::size_t sent = servers.Received().size();
  Hear(Refused(MatchMakeResponse(), Network::Socket::ErrorCodes::AlreadyInTable));
  EXPECT_EQ(servers.Received().size(), sent);
  Hear(CancelMatchMakeResponse());
  EXPECT_THAT(TakeNotes(), ElementsAre("scene LobbyScene"));
}

TEST_F(MatchMakingTest, NewPlayersLearnTheGameBeforeTheirFirstSearch) {
  screen_object->DestroyNow();
  match.SetSessionAsSoftTutorial({.UserId = 7, .Name = "Mira"});
  const std::size_t sent = servers.Received().size();
  scenes.LoadAndShowScene(Scenes::MatchMake);
  // Longer than the 1.6 s of `MeetingTime`, so the board is called for, though no request has gone
  // out.
  main.Run(2s);
  EXPECT_EQ(servers.Received().size(), sent);
  EXPECT_THAT(TakeNotes(), ElementsAre("found", "scene GameScene"));
  EXPECT_TRUE(stage.ActiveScene().Child("Glass")->IsShown()) << "the rival will be looked for";
  EXPECT_FALSE(FirstTimeConfig::IsTutorialComplete());
  // The pages of the tutorial are missing in this test, but the player must get on.
  Pennoro::Core::Signals::SignalBus::Get<Config::GameSceneReadySignal>().Emit();
  main.Run(2s);
  EXPECT_THAT(TakeNotes(), ElementsAre("scene MatchMakeScene"));
  EXPECT_TRUE(FirstTimeConfig::IsTutorialComplete());
}

TEST_F(MatchMakingTest, WhoeverHasReadTheRulesIsFoundARivalEvenIfTheFirstSearchWasCut) {
  screen_object->DestroyNow();
  match.SetSessionAsSoftTutorial({.UserId = 7, .Name = "Mira"});
  // The session is still the tutorial's, but with the rules read `OnEnable` takes the branch that
  // searches.
  FirstTimeConfig::CompleteTutorial();
  const std::size_t sent = servers.Received().size();
  scenes.LoadAndShowScene(Scenes::MatchMake);
  main.Frame();
  EXPECT_GT(servers.Received().size(), sent);
  EXPECT_THAT(TakeNotes(), IsEmpty());
}

/// The login leads them to the lobby, where nobody would hear of the rival.
TEST_F(MatchMakingTest, WhoeverIsBeingSignedInIsntFoundARival) {
  screen_object->DestroyNow();
  servers.Cut();
  main.Run(1s);
  ASSERT_TRUE(server.IsConnected());
  // The login is sent but not answered: connected, yet not signed in. It goes out before the
  // count, so it can't be mistaken for a search.
  server.LogIn("");
  const std::size_t sent = servers.Received().size();
  scenes.LoadAndShowScene(Scenes::MatchMake);
  main.Frame();
  EXPECT_EQ(servers.Received().size(), sent);
}

TEST_F(MatchMakingTest, TheRulesAreLeafedThroughToTheirEnd) {
  assets.Write("layouts/Popup - Soft Tutorial.xml", R"(
    <SoftTutorialPopup size="1080 1920">
      <Pages name="Pages" anchor="stretch">
        <Image anchor="stretch"/><Image anchor="stretch"/><Image anchor="stretch"/>
      </Pages>
      <Object name="Waiting"/><Object name="Dots"><Image/><Image/></Object>
      <Button name="Back" anchor="left" size="400 400"/>
      <Button name="Next" anchor="right" size="400 400"><Text name="Text"/></Button>
    </SoftTutorialPopup>)");
  screen_object->DestroyNow();
  SoftTutorial::Run();
  main.Run(2s);
  ASSERT_TRUE(popups.CurrentPopup());
  const Engine::Object& back = *popups.CurrentPopup()->Owner().Child("Back");
  const auto tap = [this](float part_from_left, Engine::Seconds time = 1s) {
    const Engine::Vector2 place{screen.Size().x * part_from_left, screen.Size().y / 2};
    touches.Begin(0, place);
    touches.End(0, place);
    main.Run(time);
  };
  constexpr float Back = 0.1f;
  constexpr float Next = 0.9f;
  EXPECT_FALSE(back.IsShown());
  // The taps lead to page 2, back to 1, and to 2 again. The one that comes after 0.15 s is
  // ignored, so the rules aren't finished yet. The next one reaches page 3, the last, where the
  // search begins.
  tap(Next);
  EXPECT_TRUE(back.IsShown());
  tap(Back);
  EXPECT_FALSE(back.IsShown());
  tap(Next, 0.15s);
  tap(Next);  // too early: the page is still on its way
  EXPECT_FALSE(FirstTimeConfig::IsTutorialComplete());

  match.SetSessionAsSoftTutorial({.UserId = 7, .Name = "Mira"});
  TakeNotes();
  tap(Next);
  EXPECT_TRUE(FirstTimeConfig::IsTutorialComplete());
  tap(Back);
  EXPECT_FALSE(back.IsShown()) << "the search has begun";
  EXPECT_TRUE(HasSent(MatchMakeRequest::With(boosters.Selected())));
  const std::size_t sent = servers.Received().size();
  const Engine::Vector2 quarter = screen.Size() / 4;
  touches.Begin(0, {quarter.x * 3, quarter.y});
  main.Frame();
  touches.Move(0, quarter);
  main.Frame();
  touches.End(0, quarter);
  main.Run(1s);
  EXPECT_EQ(servers.Received().size(), sent) << "swipes don't begin another one";
  Hear(MatchMakeResponse());
  Hear(Table());
  main.Run(1s);
  EXPECT_THAT(TakeNotes(), IsEmpty()) << "the board stays";
  Hear(Start());
  main.Run(1s);
  EXPECT_THAT(TakeNotes(), ElementsAre("scene GameScene"));
  EXPECT_FALSE(match.InTutorial());
  EXPECT_FALSE(popups.CurrentPopup());
}

TEST_F(MatchMakingTest, TheStonesOfTheRulesMoveAgainAndAgain) {
  assets.Write("layouts/Demo.xml", R"(
    <MatchDemo>
      <Object name="Pieces">
        <Image/><Image/><Image offset="0 160"/><Image/><Image/><Image/><Image/>
      </Object>
      <Object name="Hand"/><Particles name="Effects"/>
    </MatchDemo>)");
  const Engine::Object& stone = *stage.LoadScene("Demo")->Child("Pieces")->Children()[2];
  std::vector<float> heights;
  // The moments are 0.9, 1.6, 3.5 and 4.9 s from the start. A round takes 3.3 s, so the last two
  // are 0.2 and 1.6 s into the second one: before the swap and after it.
  for (const Engine::Seconds time : {0.9s, 0.7s, 1.9s, 1.4s}) {
    main.Run(time);
    heights.push_back(stone.AnchoredPosition().y);
  }
  EXPECT_THAT(heights, ElementsAre(160, 0, 160, 0));
}

TEST_F(MatchMakingTest, StonesOfTheRulesGatherAndFlyOffAsAPropeller) {
  assets.Write("layouts/Demo.xml", R"(
    <PropellerDemo>
      <Object name="Pieces">
        <Image/><Image offset="100 0"/><Image offset="200 0"/><Image offset="300 0"/><Image offset="400 0"/>
      </Object>
      <Image name="Shadow"/><Image name="Propeller"/><Image name="Target" offset="0 500"/>
      <Object name="Mark"/><Particles name="Effects"/>
    </PropellerDemo>)");
  const Engine::Object& demo = *stage.LoadScene("Demo");
  const auto places = [&demo] {
    std::vector<float> from_left;
    for (const Engine::Object* stone : demo.Child("Pieces")->Children()) {
      from_left.push_back(std::round(stone->AnchoredPosition().x));
    }
    return from_left;
  };
  main.Run(1.1s);
  EXPECT_THAT(places(), ElementsAre(100, 0, 200, 300, 400));
  EXPECT_FALSE(demo.Child("Propeller")->IsShown());
  main.Run(0.5s);
  // At 1.6 s four stones lie at 200, hidden but still with a position. Stone 1 stays behind at 0.
  EXPECT_THAT(places(), ElementsAre(200, 0, 200, 200, 200));
  EXPECT_TRUE(demo.Child("Propeller")->IsShown());
  // Now it is 3.6 s, that is 1 s into a flight of 1.25 s. `InBack` has covered about 29 percent of
  // the 500 by then, some 147. The target is hit at 3.85 s.
  main.Run(2s);
  EXPECT_GT(demo.Child("Propeller")->AnchoredPosition().y, 100);
  EXPECT_TRUE(demo.Child("Target")->IsShown());
  main.Run(0.4s);
  EXPECT_FALSE(demo.Child("Target")->IsShown()) << "it has been hit";
}

TEST_F(MatchMakingTest, WhoFindsNoFirstRivalReadsSoInTheLobby) {
  assets.Write("layouts/Popup - Soft Tutorial.xml", R"(
    <SoftTutorialPopup size="1080 1920">
      <Pages name="Pages" anchor="stretch"><Object/></Pages>
      <Object name="Waiting"/><Object name="Dots"/><Button name="Back"/><Button name="Next"><Text name="Text"/></Button>
    </SoftTutorialPopup>)");
  screen_object->DestroyNow();
  TakeNotes();
  // With a single page the first is also the last, so the search begins without a tap.
  SoftTutorial::Run();
  main.Run(2s);
  Hear(Refused(MatchMakeResponse(), 2));
  main.Run(1s);
  // The lobby comes although nobody has dismissed the message, which stays open there.
  // `MatchMakeController` waits for the message to close first.
  EXPECT_THAT(TakeNotes(), ElementsAre("scene LobbyScene"));
  EXPECT_TRUE(popups.CurrentPopup());
}

TEST_F(MatchMakingTest, ReturnsToTheLobbyOnceTheSearchIsCancelled) {
  Hear(CancelMatchMakeResponse());
  EXPECT_THAT(TakeNotes(), ElementsAre("scene LobbyScene"));
}

TEST_F(MatchMakingTest, WhoeverHasNoConnectionCanLeaveAtOnce) {
  server.Disconnect();
  Testing::Tap(*screen_object->Child("Exit"));
  main.Run(0.1s);
  // Without a connection `Cancel` doesn't ask the server, so no answer has to be heard.
  EXPECT_THAT(TakeNotes(), ElementsAre("scene LobbyScene"));
}

TEST_F(MatchMakingTest, TellsOfARefusedSearch) {
  Hear(Refused(MatchMakeResponse(), 9));
  // The request to cancel goes out only after the message is dismissed and the lobby is called
  // for.
  EXPECT_FALSE(HasSent(CancelMatchMakeRequest()));
  ExpectErrorThenLobby();
  EXPECT_TRUE(HasSent(CancelMatchMakeRequest()));
}

TEST_F(MatchMakingTest, WhoeverIsLedElsewhereWhileTheyReadOfAnErrorStaysThere) {
  Hear(Refused(MatchMakeResponse(), 9));
  main.Run(1s);
  // Must come before the message closes, because `GiveUp` asks right after that whether the player
  // stays in this scene.
  const auto wish = scenes.Wish({"LoginScene"});  // the change itself begins a frame later
  popups.ClearAndDismiss();
  main.Run(2s);
  EXPECT_THAT(TakeNotes(), IsEmpty());
}

TEST_F(MatchMakingTest, WhoeverSitsAtATableAlreadyIsLedThereWithoutAWord) {
  Hear(Refused(MatchMakeResponse(), Network::Socket::ErrorCodes::AlreadyInTable));
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup());
  // The fixture made the first attempt. With no challenge before it, this refusal makes the client
  // connect anew; in `AFriendWhoAcceptsJustThenDoesNotEndTheSearch` the connection stays.
  EXPECT_EQ(servers.Attempts().size(), 2u) << "the next login leads there";
}

TEST_F(MatchMakingTest, SitsDownAtNoTableWithAnError) {
  Hear(Refused(Table(), 1));
  EXPECT_TRUE(HasSent(LeaveTableRequest()));
  ExpectErrorThenLobby();
}

TEST_F(MatchMakingTest, LeavesTheTableWhoseMatchCannotBegin) {
  Hear(Table());
  Hear(Refused(Start(), 1));
  EXPECT_TRUE(HasSent(LeaveTableRequest()));
  ExpectErrorThenLobby();
}

TEST_F(MatchMakingTest, FriendsWaitForTheirMatchInSightOfEachOther) {
  screen_object->DestroyNow();
  assets.Write("layouts/LobbyScene.xml", "<Object/>");
  scenes.LoadAndShowScene("LobbyScene");
  main.Run(0.1s);
  JoinChallengeResponse table;
  table.Players = Table().Players;
  table.ChoiceTimeInSeconds = 60;
  Hear(table);
  ASSERT_TRUE(challenges.ChallengeActive());
  // Counted once the challenge stands, and used twice: neither opening the screen nor the late tap
  // on Exit may send anything.
  const std::size_t sent = servers.Received().size();
  const Engine::Object& waiting = *stage.LoadScene("MatchMakeScene");
  main.Run(0.1s);
  EXPECT_EQ(servers.Received().size(), sent) << "nobody else is looked for";
  EXPECT_EQ(waiting.Child("Rival/Known/Name")->Get<Engine::Text>()->GetText(), "Élodie Brun");
  EXPECT_FALSE(waiting.Child("Glass")->IsShown());
  EXPECT_TRUE(waiting.Child("TimeLeft")->IsShown());
  // A little of the 60 s has gone, and what is left is shown without its fraction.
  EXPECT_EQ(waiting.Child("TimeLeft/Seconds")->Get<Engine::Text>()->GetText(), "59");

  Hear(Start());
  // Shorter than `MeetingTime`. In a challenge the controller doesn't listen for the start itself,
  // so the change of scene comes without its 1.6 s.
  main.Run(0.1s);
  EXPECT_THAT(TakeNotes(), testing::Contains("scene GameScene"));
  Testing::Tap(*waiting.Child("Exit"));
  main.Run(0.1s);
  EXPECT_EQ(servers.Received().size(), sent) << "it is too late to leave";
}

}  // namespace
}  // namespace Glintara::Views::MatchMake
