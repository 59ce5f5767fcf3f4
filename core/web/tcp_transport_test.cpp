/*
 * Tries the transport against real sockets on the local machine. `TcpPeer` plays the other side
 * with a handler for its socket, and `Wait` blocks until a task has ended. The tests compare
 * messages, because these tell apart a missing connection, a failed attempt and a disposed
 * transport.
 */
#include "core/web/tcp_transport.h"

#include <asio/read.hpp>
#include <asio/write.hpp>
#include <gtest/gtest.h>
#include <latch>

#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Qorvel::Core::Net {
namespace {

using asio::ip::tcp;
using Testing::TcpPeer;
using Testing::Wait;

class TcpTransportTest : public testing::Test {
 protected:
  static std::string Message(const Util::Result<>& result) {
    return result.IsSuccessful() ? "success" : result.ErrorInfo()->Message();
  }

  // Declared before the transport and so destroyed after it, as the transport uses the factory's
  // network thread.
  TcpTransportFactory factory;
  std::unique_ptr<TransportBase> transport = factory.CreateTransport();
};

TEST_F(TcpTransportTest, CarriesBytesBothWays) {
  const TcpPeer echo([](tcp::socket& socket) {
    std::string bytes(5, ' ');
    asio::read(socket, asio::buffer(bytes));
    asio::write(socket, asio::buffer(bytes));
  });
  EXPECT_EQ(Message(Wait(transport->Write("early"))), "Exception occured attempting to write.");
  EXPECT_EQ(Message(Wait(transport->Read(1))), "Exception occured attempting to read.");
  EXPECT_EQ(Message(Wait(transport->Connect("127.0.0.1", echo.Port()))), "success");
  EXPECT_TRUE(transport->Connected());
  EXPECT_EQ(Message(Wait(transport->Write(""))), "success");
  EXPECT_EQ(Message(Wait(transport->Write("hello"))), "success");
  // Asking for 100 bytes gives the five that are there. The next read finds that the peer has
  // finished and returns an empty text, not a failure.
  EXPECT_EQ(Wait(transport->Read(100)).SuccessValue(), "hello");
  EXPECT_EQ(Wait(transport->Read(100)).SuccessValue(), "");
}

TEST_F(TcpTransportTest, AFailedConnectionNamesItsTarget) {
  const auto result = Wait(transport->Connect("127.0.0.1", 1));
  EXPECT_EQ(Message(result), "Error connecting to 127.0.0.1:1");
  EXPECT_TRUE(result.ErrorInfo()->Exception());
  // Ports end at 65535, so this attempt can't begin and gets the other message.
  EXPECT_EQ(Message(Wait(transport->Connect("127.0.0.1", 70000))),
            "Exception occurred attempting to connect to 127.0.0.1:70000");
  EXPECT_TRUE(Wait(transport->Read(1)).ErrorInfo()->Exception());
}

TEST_F(TcpTransportTest, DisposingEndsWhatIsGoingOn) {
  // Keeps the peer's handler from returning, so its socket stays open and silent while the read
  // and the write are pending.
  std::latch may_end(1);
  const TcpPeer silent([&](tcp::socket&) { may_end.wait(); });
  Wait(transport->Connect("127.0.0.1", silent.Port())).DiscardErrors();
  const auto reading = transport->Read(1);
  // Far more than the socket buffers hold. As the peer reads nothing, the write can't finish
  // before the disposal.
  const auto writing = transport->Write(std::string(100'000'000, 'x'));

  asio::io_context context;
  tcp::acceptor full(context, {asio::ip::address_v4::loopback(), 0});
  // The smallest backlog, which `only_guest` fills because nobody accepts it. The next attempt to
  // connect therefore stays pending.
  full.listen(0);
  tcp::socket only_guest(context);
  only_guest.connect(full.local_endpoint());  // all others have to wait
  const auto other = factory.CreateTransport();
  const auto connecting = other->Connect("127.0.0.1", full.local_endpoint().port());

  other->Dispose();
  transport->Dispose();
  EXPECT_EQ(Wait(reading).SuccessValue(), "");
  EXPECT_EQ(Message(Wait(writing)), "TcpTransport is disposed");
  EXPECT_EQ(Message(Wait(connecting)), "TcpTransport is disposed");

  EXPECT_EQ(Message(Wait(transport->Read(1))), "TcpTransport is disposed");
  EXPECT_EQ(Message(Wait(transport->Write("x"))), "TcpTransport is disposed");
  EXPECT_EQ(Message(Wait(transport->Connect("127.0.0.1", 1))), "TcpTransport is disposed");
  EXPECT_FALSE(transport->Connected());
  // The handler has to be released before `silent` is destroyed. The latch is declared ahead of
  // the peer so that it outlasts it.
  may_end.count_down();
}

}  // namespace
}  // namespace Qorvel::Core::Net
