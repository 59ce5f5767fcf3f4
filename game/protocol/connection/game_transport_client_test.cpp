/*
 * Runs the client against fake servers, in a loop that moves on only when a test asks for a frame.
 * The fixture writes what listeners hear as short texts into one list. A test sets how servers
 * answer, sends or cuts, lets frames run, then compares the texts and the servers tried. News come
 * with a frame, so expectations follow one, except after `Disconnect`.
 */
#include "game/protocol/connection/game_transport_client.h"

#include <gmock/gmock.h>

#include "game/protocol/connection/fake_servers_fixture.h"
#include "testing/allocations.h"
#include "testing/stepped_loop.h"

namespace Qtr::Network {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;
using Answer = FakeServers::Answer;
using Engine::Seconds;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::EndsWith;

// A whole frame: a length of 3 and three bytes. Without the `s` the string would end at its first
// zero.
const std::string Ping = "\0\0\0\3\x91\1\0"s;

class GameTransportClientTest : public testing::Test {
 protected:
  GameTransportClientTest() {
    client.SetAvailableServers({{"a", 1}, {"b", 2}});
    listening += client.OnConnected([this] { Note("connected"); });
    listening += client.OnDisconnected(
        [this](DisconnectReason reason) { Note(Qorvel::Core::ToText(reason)); });
    listening += client.OnMessageReceived([this](const std::string& message) { Note(message); });
    listening += client.OnPingSent([this] { Note("ping"); });
  }

  void Note(const std::string& event) { events.push_back(event); }

  void Connect() {
    client.Connect();
    main.Frame();
    events.clear();
  }

  /// Lets this time pass. Returns all events, each with the second in which it happened.
  std::vector<std::string> Run(Seconds time) {
    std::vector<std::string> timed;
    const Seconds begin = main.clock.RealTime();
    while (main.clock.RealTime() - begin < time) {
      events.clear();
      main.Frame();
      // Rounded to the nearest second: 0.3 seconds count as 0, and 4.98 as 5.
      const auto second = std::lround((main.clock.RealTime() - begin).count());
      for (const auto& event : events) timed.push_back(std::to_string(second) + " " + event);
    }
    return timed;
  }

  // Destruction runs upwards from the last member: the listeners go before the events they write
  // to, and the client before the servers it refers to.
  Testing::SteppedLoop main;
  FakeServers servers;
  GameTransportClient client{servers};
  std::vector<std::string> events;
  Engine::Lifetime listening;
};

TEST_F(GameTransportClientTest, CarriesMessagesBothWays) {
  EXPECT_TRUE(client.Connect());
  EXPECT_FALSE(client.IsConnected());
  main.Frame();
  EXPECT_TRUE(client.IsConnected());
  EXPECT_TRUE(client.Send("hello").IsSuccessful());
  EXPECT_EQ(servers.Received(), "\0\0\0\5hello"s);
  // The length 3 covers "y" and the "ou" of the next piece. The "!" then begins another length, so
  // nobody hears it.
  servers.Send("\0\0\0\2hi\0\0\0\3y"s);
  servers.Send("ou");
  main.Frame();
  servers.Send("!");
  main.Frame();
  EXPECT_THAT(events, ElementsAre("connected", "hi", "you"));
}

TEST_F(GameTransportClientTest, WhatALostConnectionHasBegunIsNeverFinished) {
  Connect();
  // Two of three bytes come. If they were kept, the first zero of the next frame would complete
  // them, and "new" would not be heard.
  servers.Send("\0\0\0\3on"s);
  servers.Cut();
  EXPECT_THAT(Run(0.3s), ElementsAre("0 ServerClose", "0 connected"));
  servers.Send("\0\0\0\3new"s);
  EXPECT_THAT(Run(0.1s), ElementsAre("0 new"));
}

TEST_F(GameTransportClientTest, MessagesBeforeTheEndAreHeard) {
  Connect();
  servers.Send("\0\0\0\3bye"s);
  servers.Cut();
  main.Frame();
  EXPECT_THAT(events, ElementsAre("bye", "ServerClose"));
}

TEST_F(GameTransportClientTest, AWrongLengthEndsTheConnection) {
  Connect();
  servers.Send("\0\0\0\2ok\xff\0\0\0\0\0\0\1x"s);
  EXPECT_THAT(Run(0.3s), ElementsAre("0 ok", "0 ServerClose", "0 connected"));
}

TEST_F(GameTransportClientTest, ASilentServerIsAskedTwiceAndThenLeft) {
  Connect();
  EXPECT_THAT(Run(16s), ElementsAre("5 ping", "10 ping", "15 ServerClose", "15 connected"));
  EXPECT_EQ(servers.Received(), Ping + Ping);
  EXPECT_THAT(servers.Attempts(), ElementsAre("a", "b"));
}

TEST_F(GameTransportClientTest, WhatMakesSenseEndsTheSilence) {
  Connect();
  const auto reader = client.OnMessageReceived([this](const std::string& message) {
    if (message == "hi") client.NoteSign();
  });
  servers.OnBytes([this](const std::string&) { servers.Send("\0\0\0\2hi"s); });
  EXPECT_THAT(Run(11s), ElementsAre("5 ping", "5 hi", "10 ping", "10 hi"));
  // Nobody calls `NoteSign` for this answer. The last sign came at second 10 and this run begins
  // at 11, so the end at 25 is second 14 here.
  servers.OnBytes([this](const std::string&) { servers.Send("\0\0\0\2??"s); });
  EXPECT_THAT(Run(15s),
              ElementsAre("4 ping", "4 ??", "9 ping", "9 ??", "14 ServerClose", "14 connected"));
}

/// Pings go on all the same, or the server would take the client for lost.
TEST_F(GameTransportClientTest, AMessageMayTakeLongAsLongAsMoreOfItComes) {
  Connect();
  // The four bytes of the length come 14 seconds apart, just within the 15 allowed. In these 56
  // seconds pings go out at 5, 10 and so on up to 55, which makes 11.
  for (const char byte : "\0\0\0\1"s) {
    servers.Send({byte});
    EXPECT_THAT(Run(14s), Each(EndsWith("ping")));
  }
  EXPECT_EQ(servers.Received().size(), 11 * Ping.size());
  servers.Send("!");
  EXPECT_THAT(Run(0.1s), ElementsAre("0 !"));
  servers.Send("\0\0"s);
  EXPECT_THAT(Run(16s), Contains("15 ServerClose"));
}

TEST_F(GameTransportClientTest, TimeInTheBackgroundIsNoSilence) {
  Connect();
  Run(4s);
  main.clock.Advance(1h);
  main.clock.LeaveOutPause();
  // Four seconds had passed before the hour. With the hour left out, the ping due at 5 falls on
  // second 1, and the end due at 15 on second 11.
  EXPECT_THAT(Run(12s), ElementsAre("1 ping", "6 ping", "11 ServerClose", "11 connected"));
}

TEST_F(GameTransportClientTest, TriesThreeTimesToGetBack) {
  Connect();
  servers.SetAnswer(Answer::Refuse);
  servers.Cut();
  // One attempt follows the cut at once, the others after pauses of 3 and 6 seconds. With the
  // connection from before, that makes four attempts, which take the servers in turn.
  EXPECT_THAT(Run(20s), ElementsAre("0 ServerClose", "0 ConnectingTimeout", "3 ConnectingTimeout",
                                    "9 MaxReconnectionAttempts"));
  EXPECT_THAT(servers.Attempts(), ElementsAre("a", "b", "a", "b"));

  servers.SetAnswer(Answer::Accept);
  client.Connect();
  EXPECT_THAT(Run(1s), ElementsAre("0 connected"));
  servers.Cut();
  EXPECT_THAT(Run(1s), ElementsAre("0 ServerClose", "0 connected"));
}

TEST_F(GameTransportClientTest, EachStrategyHasPausesOfItsOwn) {
  // The first attempt and the one right after it fail at 0. Two pauses are left: 3 + 3 seconds for
  // `Constant`, 3 + 6 for `Exponential`.
  const std::pair<ReconnectionStrategy, int> ends[] = {{ReconnectionStrategy::Constant, 6},
                                                       {ReconnectionStrategy::Exponential, 9}};
  for (const auto& [strategy, seconds] : ends) {
    GameTransportClient other(servers, strategy);
    const auto listener = other.OnDisconnected(
        [this](DisconnectReason reason) { Note(Qorvel::Core::ToText(reason)); });
    other.SetAvailableServers({{"a", 1}});
    servers.SetAnswer(Answer::Refuse);
    other.Connect();
    EXPECT_THAT(Run(20s), Contains(std::to_string(seconds) + " MaxReconnectionAttempts"));
  }
}

TEST_F(GameTransportClientTest, ServersThatOnlyCloseAreNotAskedForEver) {
  for (const auto& last_words : {""s, "\0\0\0\3bye"s}) {
    const auto closing = client.OnConnected([&] {
      servers.Send(last_words);
      servers.Cut();
    });
    const std::size_t before = servers.Attempts().size();
    client.Connect();
    EXPECT_THAT(Run(1min), Contains("9 MaxReconnectionAttempts"));
    // One attempt from `Connect` and three after it, at 0, 3 and 9 seconds. That they did connect
    // for a moment doesn't start the count again.
    EXPECT_EQ(servers.Attempts().size() - before, 4u);
  }
}

TEST_F(GameTransportClientTest, AnAttemptWithoutAnAnswerIsGivenUp) {
  servers.SetAnswer(Answer::Silence);
  client.Connect();
  // No ping is among the events, since there is no connection yet to send one through.
  EXPECT_THAT(Run(31s), ElementsAre("15 ServerClose", "30 ConnectingTimeout"));
}

TEST_F(GameTransportClientTest, WhoWantsNoConnectionGetsNone) {
  client.ForceDisconnect();
  Connect();
  EXPECT_TRUE(client.IsConnected());

  client.ForceDisconnect();
  EXPECT_FALSE(client.IsConnected());
  EXPECT_EQ(client.Send("lost").ErrorValue().ToString(),
            "Code: TransportStateIncorrect, Message: Invalid transport state");
  EXPECT_THAT(Run(20s), ElementsAre("0 Manual"));
  EXPECT_EQ(servers.Received(), "");

  servers.SetAnswer(Answer::Refuse);
  client.Connect();
  Run(1s);
  client.ForceDisconnect();  // in the pause between two attempts
  // The attempt planned for second 3 has to be dropped as well, or its failure would show up here.
  EXPECT_THAT(Run(20s), ElementsAre("0 Manual"));

  client.SetAvailableServers({});
  EXPECT_FALSE(client.Connect());
}

TEST_F(GameTransportClientTest, LeavingIsToldAtOnceAndANewConnectionCanBeForced) {
  Connect();
  client.ForceReconnect();
  EXPECT_THAT(Run(1s), ElementsAre("0 ServerClose", "0 connected"));
  // `Disconnect` tells its news outside of `Run`, so the list is emptied here and read without
  // another frame.
  events.clear();
  client.Disconnect();
  EXPECT_THAT(events, ElementsAre("Manual"));
  EXPECT_THAT(Run(20s), ElementsAre());
  client.Disconnect();
  EXPECT_THAT(Run(1s), ElementsAre());
}

TEST_F(GameTransportClientTest, NewsKeepTheirOrderWhateverListenersDo) {
  const auto leaver = client.OnConnected([this] {
    // The client is left and asked to connect while its news are still being told. "later" must
    // hear "connected" all the same, and "Manual" only after that. The limit ends the chain, so
    // that the number of events is known.
    client.ForceDisconnect();
    if (servers.Attempts().size() < 10'000) client.Connect();
  });
  const auto later = client.OnConnected([this] { Note("later"); });
  servers.SetAnswer(Answer::Accept);
  client.Connect();
  while (servers.Attempts().size() < 10'000) {
    servers.Send("\0\0\0\4data"s);
    main.Frame();
  }
  for (int frame = 0; frame < 3; ++frame) main.Frame();
  // Three events for each of 10,000 connections. None of the "data" sent meanwhile may be among
  // them.
  ASSERT_EQ(events.size(), 30'000u);
  for (std::size_t i = 0; i < events.size(); i += 3) {
    ASSERT_EQ(events[i], "connected");
    ASSERT_EQ(events[i + 1], "later");
    ASSERT_EQ(events[i + 2], "Manual");
  }
}

TEST_F(GameTransportClientTest, TellsWhatWentWrongOnTheWay) {
  std::string error;
  const auto listener = client.OnSocketError(
      [&](const std::string& name, const std::string& message) { error = name + ": " + message; });
  servers.SetAnswer(Answer::Refuse);
  client.Connect();
  main.Frame();
  EXPECT_EQ(error, "SocketError-ConnectionRefused: Connection refused");
}

TEST_F(GameTransportClientTest, AnIdleFrameNeedsNoMemory) {
  Connect();
  // One frame more, so that what the first idle frame may still set up isn't counted.
  main.Frame();
  const auto before = Testing::Allocations();
  for (int frame = 0; frame < 100; ++frame) main.Frame();
  EXPECT_EQ(Testing::Allocations(), before);
}

}  // namespace
}  // namespace Qtr::Network
