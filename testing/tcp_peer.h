#pragma once

#include <asio/ip/tcp.hpp>
#include <functional>
#include <string>
#include <thread>

namespace Testing {

/// Waits on this machine for connections, and lets the test talk to them, one after another: for
/// peers that misbehave.
class TcpPeer {
 public:
  /// `talk` may throw when the connection breaks; the connection is closed when it returns.
  explicit TcpPeer(std::function<void(asio::ip::tcp::socket&)> talk);
  ~TcpPeer();

  int Port() const { return _port; }
  std::string Url() const { return "http://127.0.0.1:" + std::to_string(_port); }

 private:
  asio::io_context _context;
  asio::ip::tcp::acceptor _acceptor;
  const int _port;
  std::jthread _thread;
};

}  // namespace Testing
