/*
 * Tests the streams and the listener over real sockets on this machine, on a network thread of
 * their own. A `TcpPeer` plays the other side with blocking calls, and `Wait` turns a task into
 * its result or its exception. Where a peer has to keep the connection open, a latch holds it
 * until the test has seen enough.
 */
#include "engine/network/tcp_stream.h"

#include <asio/read.hpp>
#include <asio/write.hpp>
#include <gtest/gtest.h>
#include <latch>
#include <optional>
#include <vector>

#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Engine {
namespace {

using asio::ip::tcp;
using Testing::TcpPeer;
using Testing::Wait;

class TcpStreamTest : public testing::Test {
 protected:
  void ConnectTo(const TcpPeer& peer) { Wait(stream.Connect("localhost", peer.Port())); }

  // Declared before `stream`, so it is destroyed after it, as the stream requires.
  NetworkThread network;
  TcpStream stream{network};
};

TEST_F(TcpStreamTest, CarriesBytesBothWaysUntilTheOtherSideCloses) {
  // Answers only once all five bytes are there, so the three writes, one of them empty, have to
  // arrive as one "hello". Reading 3 leaves "lo", which the next read returns without waiting for
  // 100.
  const TcpPeer echo([](tcp::socket& socket) {
    std::string bytes(5, ' ');
    asio::read(socket, asio::buffer(bytes));
    asio::write(socket, asio::buffer(bytes));
  });
  EXPECT_FALSE(stream.IsConnected());
  ConnectTo(echo);
  EXPECT_TRUE(stream.IsConnected());
  Wait(stream.Write("he"));
  Wait(stream.Write(""));
  Wait(stream.Write("llo"));
  EXPECT_EQ(Wait(stream.Read(3)), "hel");
  EXPECT_EQ(Wait(stream.Read(100)), "lo");
  EXPECT_EQ(Wait(stream.Read(100)), "");
}

TEST_F(TcpStreamTest, WritesKeepTheirOrderAndWholeness) {
  // 26 blocks make 5.2 million bytes. The writes aren't awaited, so they pile up in the queue, and
  // a block cut into by another would show in the comparison.
  constexpr std::size_t Size = 200'000;
  std::string received(26 * Size, ' ');
  std::latch has_all(1);
  const TcpPeer peer([&](tcp::socket& socket) {
    asio::read(socket, asio::buffer(received));
    has_all.count_down();
  });
  ConnectTo(peer);
  std::string sent;
  for (char letter = 'a'; letter <= 'z'; ++letter) {
    const std::string bytes(Size, letter);
    stream.Write(bytes);
    sent += bytes;
  }
  has_all.wait();
  // Not `EXPECT_EQ`, which would print millions of letters on a failure.
  EXPECT_TRUE(received == sent);
}

TEST_F(TcpStreamTest, FailuresSayWhatHappened) {
  try {
    Wait(stream.Connect("127.0.0.1", 1));
    ADD_FAILURE();
  } catch (const std::system_error& error) {
    // Holds only because `Fail` translates the system's errors to the standard category.
    EXPECT_EQ(error.code(), std::errc::connection_refused);
  }
  EXPECT_FALSE(stream.IsConnected());
  // Names under `.invalid` are reserved and never resolve. The temporary stream lives until the
  // end of the statement, thus until `Wait` is done.
  EXPECT_THROW(Wait(TcpStream(network).Connect("nowhere.invalid", 1)), std::exception);
  EXPECT_THROW(Wait(TcpStream(network).Read(1)), std::exception);
}

TEST_F(TcpStreamTest, TheEndIsToldToAllWhoAsk) {
  const TcpPeer polite([](tcp::socket& socket) {
    char byte;
    asio::read(socket, asio::buffer(&byte, 1));
  });
  ConnectTo(polite);
  // Both wait before the peer ends: the first on the socket, the second in the queue. One end has
  // to answer both, and the read that comes later.
  const std::vector reads = {stream.Read(1), stream.Read(1)};
  Wait(stream.Write("x"));
  for (const auto& read : reads) EXPECT_EQ(Wait(read), "");
  EXPECT_EQ(Wait(stream.Read(1)), "");

  const TcpPeer rude([](tcp::socket& socket) {
    char byte;
    asio::read(socket, asio::buffer(&byte, 1));
    socket.set_option(asio::socket_base::linger(true, 0));  // a reset instead of an orderly end
    socket.close();
  });
  TcpStream cut(network);
  Wait(cut.Connect("127.0.0.1", rude.Port()));
  const std::vector cut_reads = {cut.Read(1), cut.Read(1)};
  Wait(cut.Write("x"));
  for (const auto& read : cut_reads) EXPECT_THROW(Wait(read), std::system_error);
  // Repeated because the socket may report the reset only once; later calls depend on the error
  // that was kept.
  for (int i = 0; i < 3; ++i) {
    EXPECT_THROW(Wait(cut.Read(1)), std::system_error);
    EXPECT_THROW(Wait(cut.Write("y")), std::system_error);
  }
}

TEST_F(TcpStreamTest, ConnectsOnceAndOnlyToPortsThatExist) {
  std::latch may_end(1);
  const TcpPeer peer([&](tcp::socket&) { may_end.wait(); });
  // The first has the same lower 16 bits as the peer's port: 50000 becomes 115536, which cut to 16
  // bits is 50000 again. Without the range check it would connect.
  for (const int port : {peer.Port() + 65536, 0, -1}) {
    EXPECT_THROW(Wait(stream.Connect("127.0.0.1", port)), std::system_error) << port;
  }
  const auto first = stream.Connect("127.0.0.1", peer.Port());
  // Refused whether the first attempt is still going on or already over. The refusal must not
  // disturb the first.
  const auto second = stream.Connect("127.0.0.1", peer.Port());
  Wait(first);
  EXPECT_THROW(Wait(second), std::system_error);
  EXPECT_THROW(Wait(stream.Connect("127.0.0.1", peer.Port())), std::system_error);
  EXPECT_TRUE(stream.IsConnected());
  may_end.count_down();
}

TEST_F(TcpStreamTest, ClosingCancelsWhatIsGoingOn) {
  std::latch may_end(1);
  const TcpPeer silent([&](tcp::socket&) { may_end.wait(); });
  ConnectTo(silent);
  const auto read = stream.Read(1);
  // The peer reads nothing and so much doesn't fit into the system's buffers, so the first write
  // is in progress and the second in the queue when the stream closes.
  const std::vector writes = {stream.Write(std::string(100'000'000, 'x')), stream.Write("y")};
  stream.Close();
  EXPECT_THROW(Wait(read), TaskCancelled);
  for (const auto& write : writes) EXPECT_THROW(Wait(write), TaskCancelled);
  EXPECT_THROW(Wait(stream.Connect("127.0.0.1", silent.Port())), TaskCancelled);
  EXPECT_THROW(Wait(stream.Write("z")), TaskCancelled);
  EXPECT_FALSE(stream.IsConnected());
  may_end.count_down();
}

TEST_F(TcpStreamTest, ListenersTakeConnectionsUntilTheyEnd) {
  std::optional<TcpListener> listener;
  listener.emplace(network, 0, [](std::unique_ptr<TcpStream> client) {
    // The callback shares the stream. If it went with the end of this function, its destructor
    // would cancel the write.
    const std::shared_ptr<TcpStream> shared = std::move(client);
    shared->Write("hi").Then([shared](const Task<>&) { shared->Close(); });
  });
  const int port = listener->Port();
  // Asks for the port in use and has to get another. Nobody connects to it, so it needs no
  // `Welcome`.
  EXPECT_NE(TcpListener(network, port, {}).Port(), port);
  // The second round shows that accepting goes on after the first client.
  for (int times = 0; times < 2; ++times) {
    TcpStream client(network);
    Wait(client.Connect("localhost", port));
    EXPECT_EQ(Wait(client.Read(10)), "hi");
    EXPECT_EQ(Wait(client.Read(10)), "");
  }
  listener.reset();
  EXPECT_THROW(Wait(stream.Connect("localhost", port)), std::system_error);
}

}  // namespace
}  // namespace Engine
