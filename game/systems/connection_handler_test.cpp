/*
 * Plays losses of connection against fake servers and checks when the handler signs in again, asks
 * the player or keeps quiet. Each test calls Begin() for the first login; servers decides how
 * attempts to connect end, is_answering and error decide how a login ends, and main.Run() lets
 * game time pass. The fixture logs in as soon as it hears ReconnectSignal, so reconnections counts
 * how often the handler has asked for a login.
 */
#include "game/systems/connection_handler.h"

#include "engine/stage/graphics/text.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/connection_signals.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Systems {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Response::AuthenticateResponse;
using Network::Socket::Response::ServerMaintenanceResponse;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Network::FakeServers;
using Views::Popup::InfoAnswer;
using Views::Popup::InfoPopup;

/// Whoever hears the signal signs in anew, unless the server stays silent.
class ConnectionHandlerTest : public SystemsFixture {
 protected:
  ConnectionHandlerTest() {
    noting += SignalBus::Get<Config::ReconnectSignal>().AddListener([this] {
      ++reconnections;
      LogIn();
    });
    // The bytes aren't read: whatever the client sends gets an AuthenticateResponse.
    servers.OnBytes([this](const std::string&) {
      if (!is_answering) return;
      AuthenticateResponse answer;
      answer.Error = error;
      Send(answer);
    });
  }

  void LogIn() { server.LogIn("s3cret"); }

  /// The first login, as the login screen does it.
  void Begin() {
    // Held until the end of Begin(), so that the handler leaves this connection alone and sends no
    // signal. That's why reconnections is still 0 afterwards.
    const auto login = handler.BeginLogin();
    server.Connect();
    main.Run(0.1s);
    LogIn();
    main.Run(0.1s);
  }

  // Null as well when the current popup is of another type. Notices and the question are both an
  // InfoPopup, so the tests tell them apart by their texts.
  InfoPopup* Prompt() {
    const auto popup = popups.CurrentPopup();
    return popup ? dynamic_cast<InfoPopup*>(popup.Get()) : nullptr;
  }

  ConnectionHandler handler{server};
  bool is_answering = true;
  int error = 0;
  int reconnections = 0;
};

TEST_F(ConnectionHandlerTest, SignsInAnewOnTheNextConnection) {
  Begin();
  EXPECT_EQ(reconnections, 0);
  servers.Cut();
  main.Run(10s);
  EXPECT_EQ(reconnections, 1);
  EXPECT_TRUE(server.IsLoggedIn());
  EXPECT_FALSE(Prompt());
}

TEST_F(ConnectionHandlerTest, PlayersReadWhyTheServersStop) {
  Begin();
  ServerMaintenanceResponse notice;
  notice.Message = "Back at nine";
  Send(notice);
  servers.Cut();
  // Far less than six seconds, so the popup can't be the question yet.
  main.Run(0.1s);
  ASSERT_TRUE(Prompt());
  EXPECT_EQ(Prompt()->Owner().Child("Message")->Get<Engine::Text>()->GetText(), "Back at nine");
}

TEST_F(ConnectionHandlerTest, AsksThePlayerSixSecondsAfterTheLastFailure) {
  Begin();
  servers.SetAnswer(FakeServers::Answer::Refuse);
  servers.Cut();
  // The failure at 9 seconds starts the six seconds anew, so the question is due at 15: not yet at
  // 14.9, but there at 15.4.
  main.Run(9s + 5.9s);  // the third attempt comes after 9 seconds
  EXPECT_FALSE(Prompt());
  // The connection of Begin() and three attempts after the loss.
  EXPECT_EQ(servers.Attempts().size(), 4u);
  main.Run(0.5s);
  ASSERT_TRUE(Prompt());
  EXPECT_EQ(Prompt()->Owner().Child("Title")->Get<Engine::Text>()->GetText(), "Lost");
  EXPECT_FALSE(Prompt()->Owner().Child("Close")->IsActive());

  Prompt()->Dismiss(InfoAnswer::Action);
  // The answer starts another round of attempts with the same timing, so nothing shows at 14
  // seconds and the question is back by 20.
  main.Run(14s);
  EXPECT_FALSE(Prompt());
  main.Run(6s);
  ASSERT_TRUE(Prompt());

  servers.SetAnswer(FakeServers::Answer::Accept);
  Prompt()->Dismiss(InfoAnswer::Action);
  main.Run(20s);
  EXPECT_FALSE(Prompt());
  EXPECT_TRUE(server.IsLoggedIn());
}

TEST_F(ConnectionHandlerTest, TheThirdAttemptGoesBeforeTheQuestion) {
  Begin();
  servers.SetAnswer(FakeServers::Answer::Refuse);
  servers.Cut();
  main.Run(8s);
  // A silent server leaves the attempt open. BringBack() has waited its six seconds, but goes on
  // waiting while IsTrying() holds.
  servers.SetAnswer(FakeServers::Answer::Silence);
  main.Run(3.5s);  // the third attempt begins at 9 seconds, just when the player would be asked
  EXPECT_FALSE(Prompt());
  popups.ShowPopup<InfoPopup>("Popup - Info", Views::Popup::InfoPopupData());
  main.Run(1s);
  ASSERT_TRUE(Prompt());
  EXPECT_EQ(Prompt()->Owner().Child("Title")->Get<Engine::Text>()->GetText(), "Lost")
      << "it doesn't wait behind others";
}

/// New players read the rules over a board that has nothing else.
TEST_F(ConnectionHandlerTest, WhoeverIsAskedReadsOnAfterwards) {
  Begin();
  const auto rules =
      popups.ShowPopup<InfoPopup>("Popup - Info", Views::Popup::InfoPopupData{.Title = "Rules"});
  main.Run(1s);
  servers.SetAnswer(FakeServers::Answer::Refuse);
  servers.Cut();
  main.Run(16s);
  ASSERT_TRUE(Prompt());
  EXPECT_EQ(Prompt()->Owner().Child("Title")->Get<Engine::Text>()->GetText(), "Lost");
  servers.SetAnswer(FakeServers::Answer::Accept);
  Prompt()->Dismiss(InfoAnswer::Action);
  main.Run(5s);
  EXPECT_TRUE(server.IsLoggedIn());
  // The question was laid above the rules without closing them, so they are the current popup
  // again.
  ASSERT_TRUE(Prompt());
  EXPECT_EQ(Prompt()->Owner().Child("Title")->Get<Engine::Text>()->GetText(), "Rules");
}

/// Another popup, such as news of the lobby, may replace the question.
TEST_F(ConnectionHandlerTest, APlayerWhoseQuestionIsReplacedComesBackAllTheSame) {
  Begin();
  const auto replace_question = [this] {
    servers.SetAnswer(FakeServers::Answer::Refuse);
    servers.Cut();
    main.Run(16s);
    ASSERT_TRUE(Prompt());
    servers.SetAnswer(FakeServers::Answer::Accept);
    popups.ShowPopup<InfoPopup>("Popup - Info", Views::Popup::InfoPopupData(),
                                {.IsStacking = true});
  };
  replace_question();
  main.Run(5s);
  EXPECT_TRUE(server.IsLoggedIn());

  replace_question();
  // Stops the token of AskPlayer(), so that the replaced question doesn't connect behind the login
  // screen.
  server.ForceDisconnect();  // the player returns to the login
  main.Run(20s);
  EXPECT_FALSE(server.IsConnected());
}

TEST_F(ConnectionHandlerTest, AsksThePlayerWhenTheNewLoginHasNoAnswer) {
  Begin();
  is_answering = false;
  servers.Cut();
  // The new login is sent but gets no answer. The question comes six seconds after the new
  // connection, which BringBack() has cut before asking.
  main.Run(7s);
  EXPECT_TRUE(Prompt());
  EXPECT_FALSE(server.IsConnected());
}

/// As on a train.
TEST_F(ConnectionHandlerTest, WaitsWhileTheAnswerToTheNewLoginIsComing) {
  Begin();
  is_answering = false;
  servers.Cut();
  main.Run(1s);
  const std::string answer =
      Qtr::Network::MsgPackParser::Frame(Network::Socket::WriteMessage(AuthenticateResponse()));
  // At two seconds a byte, the fourth comes more than six seconds after the new connection. The
  // question still has to stay away while the answer is arriving.
  for (const char byte : answer) {
    servers.Send({byte});
    main.Run(2s);
  }
  EXPECT_TRUE(server.IsLoggedIn());
  EXPECT_FALSE(Prompt());
}

TEST_F(ConnectionHandlerTest, AsksThePlayerWhenTheNewLoginIsRefused) {
  Begin();
  error = Network::Socket::ErrorCodes::UserNotFound;
  const auto login =
      SignalBus::Get<Config::ReconnectSignal>().AddListener([this]() -> Engine::Task<> {
        // Held only while the login runs. The refusal releases it, so the handler watches again
        // and may ask.
        const auto owned = handler.BeginLogin();
        co_await server.LogIn("s3cret");
      });
  servers.Cut();
  main.Run(7s);
  EXPECT_TRUE(Prompt());
  EXPECT_FALSE(server.IsConnected());
}

TEST_F(ConnectionHandlerTest, StaysQuietAfterAWantedEnd) {
  Begin();
  server.ForceDisconnect();
  main.Run(20s);
  EXPECT_FALSE(Prompt());
  EXPECT_EQ(reconnections, 0);

  Begin();
  servers.SetAnswer(FakeServers::Answer::Refuse);
  servers.Cut();
  main.Run(13s);  // no attempt is left, and the player isn't asked yet
  // The question would be due at 15 seconds; the forced end stops the wait before that.
  server.ForceDisconnect();
  main.Run(20s);
  EXPECT_FALSE(Prompt());
}

TEST_F(ConnectionHandlerTest, ALoginMayTakeItsTimeAfterALoss) {
  Begin();
  is_answering = false;
  servers.Cut();
  main.Run(5s);
  // Begins before the six seconds are over and is still held at 10 seconds, so IsWatching() is
  // false and the question is held back.
  const auto login = handler.BeginLogin();
  main.Run(5s);
  EXPECT_FALSE(Prompt());
}

TEST_F(ConnectionHandlerTest, BeginsWithTheFirstLoginThatTheServerAccepts) {
  error = Network::Socket::ErrorCodes::UserNotFound;
  // The login is refused, so _was_logged_in stays false and the loss below has no effect.
  Begin();
  servers.Cut();
  main.Run(20s);
  EXPECT_FALSE(Prompt());
  EXPECT_EQ(reconnections, 0);
}

TEST_F(ConnectionHandlerTest, ALoginOwnsTheConnectionUntilItsLastStep) {
  Begin();
  server.ForceDisconnect();
  auto login = handler.BeginLogin();
  server.Connect();
  main.Run(1s);
  LogIn();
  main.Run(1s);
  EXPECT_EQ(reconnections, 0);

  // The loss starts a wait, but it stays in its first step as long as login is held, even when the
  // connection is back.
  servers.Cut();
  main.Run(20s);
  EXPECT_FALSE(server.IsLoggedIn());
  EXPECT_EQ(reconnections, 0);
  // use_count() is 1 again: the wait goes on, finds a connection and sends the one signal.
  login.reset();
  main.Run(1s);
  EXPECT_EQ(reconnections, 1);
  EXPECT_TRUE(server.IsLoggedIn());
}

}  // namespace
}  // namespace Glintara::Systems
