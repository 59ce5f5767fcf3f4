/*
 * Accepts connections on a loopback port that the system picks, and gives them to `talk` one by
 * one on a single thread. The destructor makes `accept` fail, then joins the thread, so it waits
 * for a `talk` that is still busy.
 */
#include "testing/tcp_peer.h"

#include <sys/socket.h>
#include <utility>

namespace Testing {

using asio::ip::tcp;

TcpPeer::TcpPeer(std::function<void(tcp::socket&)> talk)
    : _acceptor(_context, {asio::ip::address_v4::loopback(), 0}),
      _port(_acceptor.local_endpoint().port()),
      _thread([this, talk = std::move(talk)] {
        std::error_code closed;
        while (!closed) {
          tcp::socket socket(_context);
          _acceptor.accept(socket, closed);
          if (closed) return;
          try {
            talk(socket);
          } catch (const std::system_error&) {  // the other side has gone
          }
        }
      }) {}

TcpPeer::~TcpPeer() {
  ::shutdown(_acceptor.native_handle(), SHUT_RDWR);  // ends the wait for the next connection
}

}  // namespace Testing
