/*
 * Runs the service with a real transport client against fake servers, on a loop that the tests
 * step by hand. The fixture writes each connection event into one string, so a test can compare
 * both which events came and in what order. Answers travel the whole way: they are framed, sent by
 * the fake server, taken by the client in the next frame and given to listeners by the service.
 * Most timing tests therefore depend on how many frames or seconds are run between two steps.
 */
#include "game/protocol/connection/game_service.h"

#include <gmock/gmock.h>

#include "framework/log/qtr_logger.h"
#include "game/protocol/connection/fake_servers_fixture.h"
#include "game/protocol/messages/match_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"
#include "testing/stepped_loop.h"

namespace Glintara::Network {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;
using Qtr::Network::FakeServers;
using Qtr::Network::MsgPackParser;
using Qtr::Systems::Logging::QtrLogger;
using Socket::Request::AuthenticateRequest;
using Socket::Request::CancelMatchMakeRequest;
using Socket::Request::GetGameStateRequest;
using Socket::Request::TurnStartRequest;
using Socket::Response::AuthenticateResponse;
using Socket::Response::CancelMatchMakeResponse;
using Socket::Response::GameEndResponse;
using Socket::Response::GetGameStateResponse;
using Socket::Response::LeaveTableResponse;
using Socket::Response::MoveResponse;
using Socket::Response::PingResponse;
using Socket::Response::StartGameResponse;
using Socket::Response::TurnEndResponse;
using Socket::Response::TurnStartResponse;
using testing::ElementsAre;
using testing::HasSubstr;

class GameServiceTest : public testing::Test {
 protected:
  GameServiceTest() {
    // With a single server each new attempt goes to the same one.
    service.SetAvailableServers({{"a", 1}});
    // Each text ends with a space, which separates the events in the string.
    const auto note = [this](const char* event) { return [this, event] { events += event; }; };
    listening += service.OnConnected(note("connected "));
    listening += service.OnConnectionFailed(note("failed "));
    listening += service.OnSlowConnection(note("slow "));
    listening += service.OnLoggedIn(note("logged-in "));
    listening += service.OnDisconnected([this](DisconnectReason reason) {
      events += "disconnected:" + Qorvel::Core::ToText(reason) + " ";
    });
  }

  void Frames(int count) {
    for (; count > 0; --count) main.Frame();
  }

  // The frame is needed: the client takes messages only in its frame step, so without it no
  // listener has heard the response yet.
  void Answer(const auto& response) {
    servers.Send(MsgPackParser::Frame(Socket::WriteMessage(response)));
    Frames(1);
  }

  /// Signs in, and lets the server answer with this error code.
  Engine::Task<std::optional<AuthenticateResponse>> LogIn(int error = 0) {
    // Ends at once if there is a connection already, so a test can sign in twice without losing
    // it.
    service.Connect();
    Frames(1);
    // Asked before the answer is sent, because only a listener that is already registered can
    // complete the question.
    auto login = service.LogIn("s3cret");
    AuthenticateResponse response;
    response.Error = error;
    response.Name = "Mira";
    Answer(response);
    return login;
  }

  // Comes first, because the constructors of the client and the service register with the current
  // frame loop.
  Testing::SteppedLoop main;
  FakeServers servers;
  Qtr::Network::GameTransportClient client{servers};
  GameService service{client};
  std::string events;
  // Comes last and is destroyed first, so no listener is left that could write to `events` after
  // its end.
  Engine::Lifetime listening;
};

TEST_F(GameServiceTest, SendsRequestsAndHearsResponses) {
  int score = 0;
  const auto listener = service.RegisterForResponse<MoveResponse>(
      [&](const MoveResponse& move) { score = move.Score; });
  service.Connect();
  Frames(1);
  service.SendRequest(TurnStartRequest());
  // Four bytes of length, here 2, precede the two bytes of the message. The suffix `s` keeps the
  // zeros, at which a plain literal would end.
  EXPECT_EQ(servers.Received(), "\0\0\0\2\x91\7"s);
  MoveResponse move;
  move.Score = 30;
  Answer(move);
  EXPECT_EQ(score, 30);
}

TEST_F(GameServiceTest, AMessageThatCantBeReadIsReportedAndTheNextOneIsHeard) {
  QtrLogger::Initialize({});
  int moves = 0;
  const auto listener = service.RegisterForResponse<MoveResponse>([&](const auto&) { ++moves; });
  service.Connect();
  Frames(1);
  // No frame runs in between, so these four and the good response are read in the same one. A
  // failure must not stop the client from taking the next message.
  for (const auto& nonsense : {"\x80"s, ""s, "\x92\x10\0"s, "\x93\6\0\1"s}) {
    servers.Send(MsgPackParser::Frame(nonsense));
  }
  Answer(MoveResponse());
  EXPECT_EQ(moves, 1);
  const std::string log = *QtrLogger::ReadLogs();
  EXPECT_THAT(log, HasSubstr("Could not find response formatter: 92 10 00"));
  EXPECT_THAT(log, HasSubstr("Could not parse response: 93 06 00 01\n"));
  EXPECT_THAT(log, HasSubstr("OnResponseReceived [MoveResponse"));
  QtrLogger::Terminate();
}

TEST_F(GameServiceTest, ALoginIsOverWhenTheServerHasAnswered) {
  const auto login = LogIn();
  EXPECT_EQ(login.Result()->Name, "Mira");
  EXPECT_TRUE(service.IsLoggedIn());
  servers.Cut();
  // One frame notices the loss, the next begins an attempt, and the third finds it connected. The
  // player stays signed out on the new connection.
  Frames(3);
  EXPECT_FALSE(service.IsLoggedIn());
  EXPECT_EQ(events, "connected logged-in disconnected:ServerClose connected ");
}

TEST_F(GameServiceTest, AQuestionWithoutAnswerLeadsToANewConnection) {
  LogIn();
  const auto answer = service.Ask<GetGameStateResponse>(GetGameStateRequest());
  // The limit is 10 seconds: at 9.9 the question is still open, at 10.1 it has ended the
  // connection and is none.
  main.Run(GameService::AnswerTime - 0.1s);
  EXPECT_FALSE(answer.IsCompleted());
  main.Run(0.2s);
  EXPECT_EQ(answer.Result(), std::nullopt);
  EXPECT_EQ(events, "connected logged-in slow disconnected:ServerClose connected ");
}

TEST_F(GameServiceTest, ALongAnswerMayTakeItsTime) {
  LogIn();
  const auto answer = service.Ask<GetGameStateResponse>(GetGameStateRequest());
  std::string rest = MsgPackParser::Frame(Socket::WriteMessage(GetGameStateResponse()));
  // The length alone takes four bytes, so there are at least two pieces and the answer takes 19.8
  // seconds or more. Each piece comes 9.9 seconds after the last, and starts the wait of 10 anew.
  for (; !rest.empty(); rest.erase(0, 3)) {
    main.Run(GameService::AnswerTime - 0.1s);
    servers.Send(rest.substr(0, 3));
  }
  Frames(1);
  EXPECT_TRUE(answer.IsCompleted() && answer.Result());
}

TEST_F(GameServiceTest, WhoIsntWhereTheirScreenThinksSignsInAgain) {
  using Socket::ErrorCodes;
  // True if the refusal reaches whoever asked, false if it has ended the connection instead. The
  // `news` arrive between the question and the refusal, and can change the player's place.
  const auto ask = [this](int error, auto... news) {
    LogIn();
    events.clear();
    auto answer = service.Ask<CancelMatchMakeResponse>(CancelMatchMakeRequest());
    (Answer(news), ...);
    CancelMatchMakeResponse refusal;
    refusal.Error = error;
    Answer(refusal);
    Frames(2);
    return answer.Result().has_value();
  };
  for (const int error : {ErrorCodes::NotInGame, ErrorCodes::NotInTable, ErrorCodes::AlreadyInGame,
                          ErrorCodes::AlreadyInTable}) {
    EXPECT_FALSE(ask(error));
    EXPECT_THAT(events, HasSubstr("disconnected")) << error;
  }
  EXPECT_TRUE(ask(ErrorCodes::Unknown));
  EXPECT_TRUE(ask(ErrorCodes::AlreadyInTable, StartGameResponse())) << "heard of on the way";
  EXPECT_TRUE(ask(ErrorCodes::NotInTable, LeaveTableResponse())) << "the rival has just left";
  // Covers the last call, since `ask` clears the events when it has signed in.
  EXPECT_EQ(events, "");
}

TEST_F(GameServiceTest, WhoHasMissedTheBeginningOfAMatchSignsInAgain) {
  LogIn();
  events.clear();
  Answer(StartGameResponse());
  Answer(TurnStartResponse());
  Answer(GameEndResponse());
  Frames(2);
  EXPECT_EQ(events, "");
  // The match has ended, so this turn must belong to one whose beginning wasn't heard.
  Answer(TurnStartResponse());
  Frames(3);
  EXPECT_EQ(events, "disconnected:ServerClose connected ");
}

/// Whoever listens already hears everything once.
TEST_F(GameServiceTest, TheScreenOfAMatchHearsWhatHasHappenedBeforeItWasOpen) {
  const auto listen = [this](const std::string& name) {
    listening += service.RegisterForResponse<MoveResponse>(
        [this, name](const auto& move) { events += name + std::to_string(move.Score) + " "; });
    listening += service.RegisterForResponse<TurnEndResponse>(
        [this, name](const auto&) { events += name + "-end "; });
  };
  const auto move = [this](int score) {
    MoveResponse response;
    response.Score = score;
    Answer(response);
  };
  LogIn();
  events.clear();
  move(1);
  Answer(StartGameResponse());  // of another match
  move(2);
  listen("old");
  Answer(TurnEndResponse());
  move(3);
  listen("new");
  service.CatchUp();
  move(4);
  // Move 1 was forgotten when the match began. "old" hears the end and move 3 as they arrive, and
  // only move 2 when catching up; "new" has heard nothing, and gets 2, the end and 3 in their
  // order. Move 4 reaches both directly.
  EXPECT_EQ(events, "old-end old3 old2 new2 new-end new3 old4 new4 ");
}

TEST_F(GameServiceTest, ARefusedLoginIsNone) {
  EXPECT_FALSE(LogIn(Socket::ErrorCodes::UserNotFound).Result());
  EXPECT_FALSE(service.IsLoggedIn());

  const auto again = service.Connect();  // already connected, so no event will end this
  EXPECT_TRUE(again.Result());
  EXPECT_TRUE(LogIn().Result());
  // The player counts as signed out at once, because the connection is gone, but the event follows
  // in the next frame.
  service.ForceDisconnect();
  EXPECT_FALSE(service.IsLoggedIn());
  Frames(1);
  EXPECT_EQ(events, "connected logged-in disconnected:Manual ");
}

TEST_F(GameServiceTest, ALoginEndsWithItsConnection) {
  // Without a connection the question is none at once, and no frame is needed.
  EXPECT_FALSE(service.LogIn("s3cret").Result());
  service.Connect();
  Frames(1);
  const auto login = service.LogIn("s3cret");
  servers.Cut();
  Frames(1);
  EXPECT_FALSE(login.Result());
  EXPECT_EQ(events, "connected ");  // a player who wasn't signed in hasn't lost anything
}

TEST_F(GameServiceTest, WhoLeavesHasLostNothing) {
  LogIn();
  service.Disconnect();
  // No frame has run: `Disconnect` tells its listeners before it returns.
  EXPECT_EQ(events, "connected logged-in disconnected:Manual ");
  events.clear();
  LogIn();
  service.Logout();
  // Long enough to show that no new attempt follows.
  main.Run(20s);
  EXPECT_FALSE(service.IsConnected());
  EXPECT_EQ(events, "connected logged-in ");
}

TEST_F(GameServiceTest, ListenersCanAskForAPosition) {
  std::string heard;
  const auto listen = [&](const char* name, std::size_t position) {
    listening += service.RegisterForResponse<MoveResponse>(
        [&heard, name](const auto&) { heard += name; }, position);
  };
  // The list grows from b to bd, abd and abcd. Position 9 lies behind the end, so d is simply
  // added there.
  listen("b", 0);
  listen("d", 9);
  listen("a", 0);
  listen("c", 2);
  service.Connect();
  Frames(1);
  Answer(MoveResponse());
  EXPECT_EQ(heard, "abcd");
}

TEST_F(GameServiceTest, ConnectingGoesOnUntilNoServerIsLeft) {
  servers.SetAnswer(FakeServers::Answer::Refuse);
  const auto first = service.Connect();
  main.Run(1s);
  EXPECT_FALSE(first.IsCompleted());
  servers.SetAnswer(FakeServers::Answer::Accept);
  main.Run(3s);
  EXPECT_TRUE(first.Result());
  // The first retry comes without a pause, so two attempts fail within the first second. The third
  // comes after a pause, and finds the server open.
  EXPECT_EQ(events, "failed failed connected ");

  service.ForceDisconnect();
  Frames(1);
  servers.SetAnswer(FakeServers::Answer::Refuse);
  const auto second = service.Connect();
  main.Run(10s);
  EXPECT_FALSE(second.Result());

  const auto third = service.Connect();
  service.ForceDisconnect();
  // Known without a frame, because `ForceDisconnect` completes the waiting task itself.
  EXPECT_FALSE(third.Result());
  service.SetAvailableServers({});
  EXPECT_FALSE(service.Connect().Result());
}

TEST_F(GameServiceTest, ResponsesOfALostConnectionAreForgotten) {
  int moves = 0;
  const auto listener = service.RegisterForResponse<MoveResponse>([&](const auto&) { ++moves; });
  LogIn();
  service.Pause();
  Answer(MoveResponse());
  EXPECT_EQ(moves, 0);
  servers.Cut();
  Frames(1);
  service.Resume();
  EXPECT_EQ(moves, 0);
}

TEST_F(GameServiceTest, ALoginEndsAPause) {
  int moves = 0;
  const auto listener = service.RegisterForResponse<MoveResponse>([&](const auto&) { ++moves; });
  LogIn();
  service.Pause();
  // On the same connection, so it is the login and not a loss that ends the pause.
  LogIn();
  Answer(MoveResponse());
  EXPECT_EQ(moves, 1);
}

TEST_F(GameServiceTest, AnAnswerThatTakesLongMeansASlowConnection) {
  LogIn();
  events.clear();
  main.Run(5.1s);  // long enough for a ping
  Answer(PingResponse());
  main.Run(5.1s);  // long enough for another ping
  EXPECT_EQ(events, "");
  // Another response doesn't stand in for the answer to the ping, which is still reported as slow.
  Answer(MoveResponse());
  main.Run(4.9s);
  EXPECT_EQ(events, "slow ");
  Answer(PingResponse());  // the late answer still tells how slow the connection is
  EXPECT_EQ(events, "slow slow ");
}

TEST_F(GameServiceTest, ASilentServerMeansASlowConnection) {
  LogIn();
  events.clear();
  main.Run(14s);  // long enough for two more pings
  // A ping without answer is reported once, and the time ends before a second one is due for it.
  EXPECT_EQ(events, "slow ");
}

}  // namespace
}  // namespace Glintara::Network
