/*
 * Tests the connection through `GameTransportClient`, against local peers that misbehave, keep
 * silent or answer byte by byte. Each test connects to a peer's port and runs frames until its
 * condition holds, while received messages gather in the fixture. In the first two tests the peer
 * counts its visits, so that what it sends tells a second connection from the first.
 */
#include "game/protocol/connection/server_connection.h"

#include <asio/read.hpp>
#include <asio/write.hpp>
#include <gmock/gmock.h>
#include <latch>

#include "core/web/tcp_transport.h"
#include "game/protocol/connection/game_transport_client.h"
#include "testing/stepped_loop.h"
#include "testing/tcp_peer.h"

namespace Qtr::Network {
namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;
using asio::ip::tcp;
using testing::ElementsAre;

/// Over real sockets, while the clock stands still.
class ServerConnectionTest : public testing::Test {
 protected:
  ServerConnectionTest() {
    listening += client.OnMessageReceived(
        [this](const std::string& message) { messages.push_back(message); });
  }

  // Clearing `messages` lets one test go through several servers, each with a fresh list.
  void Connect(int port) {
    messages.clear();
    client.SetAvailableServers({{"127.0.0.1", port}});
    client.Connect();
    RunUntil([this] { return client.IsConnected(); });
  }

  // The limit is in real time, since the loop's own clock doesn't move by itself. `ASSERT_LT`
  // leaves only this function: after a timeout the test is marked as failed, but its caller goes
  // on.
  void RunUntil(const std::function<bool()>& is_done) {
    const auto end = std::chrono::steady_clock::now() + 60s;
    while (!is_done()) {
      ASSERT_LT(std::chrono::steady_clock::now(), end);
      main.loop.RunFrame();
      std::this_thread::sleep_for(1ms);  // whoever writes in each frame must not flood the server
    }
  }

  Testing::SteppedLoop main;
  Qorvel::Core::Net::TcpTransportFactory sockets;
  GameTransportClient client{sockets};
  std::vector<std::string> messages;
  // Declared last and so destroyed first, while `messages` and `client` still exist.
  Engine::Lifetime listening;
};

void Write(tcp::socket& socket, const std::string& bytes) {
  asio::write(socket, asio::buffer(bytes));
}

// Reads until an error comes, which the end of the connection is too. The error code takes it, so
// nothing is thrown.
void WaitForEnd(tcp::socket& socket) {
  std::string all;
  std::error_code end;
  asio::read(socket, asio::dynamic_buffer(all), end);
}

TEST_F(ServerConnectionTest, GetsOverEveryServerThatMisbehaves) {
  // A message is four bytes of length, highest first, and then its text. The first server
  // announces 7 bytes but sends only the 4 of "half". The `s` suffix keeps the zero bytes, at
  // which a plain C string would stop.
  const std::pair<std::string, std::function<void(tcp::socket&)>> servers[] = {
      {"cuts in the middle of a message",
       [](tcp::socket& socket) { Write(socket, "\0\0\0\2hi\0\0\0\7half"s); }},
      {"lies about a length",
       [](tcp::socket& socket) {
         // The length is 0x7fffffff, over two billion, with only 100,000 bytes behind it. The
         // server then keeps the socket open, so it is the client that has to leave.
         Write(socket, "\0\0\0\2hi\x7f\xff\xff\xff"s + std::string(100'000, 'x'));
         WaitForEnd(socket);
       }},
      {"resets while we write",
       [](tcp::socket& socket) {
         Write(socket, "\0\0\0\2hi"s);
         std::string some(100'000, ' ');
         asio::read(socket, asio::buffer(some));
         // Lingering for zero seconds makes `close` reset the connection instead of ending it in
         // order.
         socket.set_option(asio::socket_base::linger(true, 0));
         socket.close();
       }},
  };
  for (const auto& [name, misbehave] : servers) {
    SCOPED_TRACE(name);
    int visits = 0;
    const Testing::TcpPeer server([&](tcp::socket& socket) {
      // Only the first visit misbehaves. Exactly "hi" and "welcome" in the list shows that the
      // good message got through, that the client came back, and that nothing of the broken part
      // was taken for a message.
      if (++visits == 1) return misbehave(socket);
      Write(socket, "\0\0\0\7welcome"s);
      WaitForEnd(socket);
    });
    Connect(server.Port());
    RunUntil([&] {
      // Writing in each frame keeps data on its way when the reset comes. Some of these sends may
      // fail, so their errors are dropped.
      if (client.IsConnected()) client.Send(std::string(10'000, 'x')).DiscardErrors();
      return messages.size() == 2;
    });
    EXPECT_THAT(messages, ElementsAre("hi", "welcome"));
    EXPECT_TRUE(client.IsConnected());
    // The peer stays in `WaitForEnd` until the client leaves, so this comes before the server goes
    // out of scope.
    client.ForceDisconnect();
    main.loop.RunFrame();
  }
}

TEST_F(ServerConnectionTest, LeavesAServerThatSaysNothing) {
  int visits = 0;
  const Testing::TcpPeer server([&](tcp::socket& socket) {
    // The greeting comes only on the second visit, so a message proves that the client has left
    // the silent connection and connected again.
    if (++visits == 2) Write(socket, "\0\0\0\7welcome"s);
    WaitForEnd(socket);
  });
  Connect(server.Port());
  main.Frame(15s);
  RunUntil([&] { return !messages.empty(); });
  client.ForceDisconnect();
}

TEST_F(ServerConnectionTest, AThousandMessagesArriveInOrderHoweverSlowlyTheyAreTaken) {
  std::latch has_sent(1);
  const Testing::TcpPeer echo([&](tcp::socket& socket) {
    // Nothing is read until all messages have been handed over, so they have to queue up in
    // between.
    has_sent.wait();
    std::string bytes(7, ' ');
    while (true) {
      // This throws when the client disconnects, which is the way out of the endless loop.
      asio::read(socket, asio::buffer(bytes));
      for (const char byte : bytes) Write(socket, {byte});
    }
  });
  Connect(echo.Port());
  std::vector<std::string> sent;
  for (int i = 0; i < 1000; ++i) {
    // The lengths vary, so that messages begin and end anywhere in the echo's blocks: 250 gives
    // "250" and 50 times "x", 53 bytes in all.
    sent.push_back(std::to_string(i) + std::string(static_cast<std::size_t>(i % 100), 'x'));
    client.Send(sent.back()).DiscardErrors();
  }
  // Up to six bytes of the last real message could otherwise wait in a block that never fills.
  // This message pushes them through, and may or may not arrive itself, hence the `>=` and the
  // `resize` below.
  client.Send("......").DiscardErrors();  // the echo reads seven bytes at a time
  has_sent.count_down();
  RunUntil([&] { return messages.size() >= sent.size(); });
  messages.resize(sent.size());
  EXPECT_EQ(messages, sent);
  client.ForceDisconnect();
}

}  // namespace
}  // namespace Qtr::Network
