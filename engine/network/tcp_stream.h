#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "engine/runtime/task.h"

namespace Engine {

/// The thread on which TCP streams read and write. Has to outlive them.
class NetworkThread {
 public:
  NetworkThread();
  ~NetworkThread();
  NetworkThread(const NetworkThread&) = delete;
  NetworkThread& operator=(const NetworkThread&) = delete;

 private:
  friend class TcpStream;
  friend class TcpListener;
  struct Loop;

  const std::shared_ptr<Loop> _loop;
  std::jthread _thread;
};

/// A connection to a server, over IPv6 or IPv4, or the server's end of one. For any thread; its
/// tasks end on the network's and fail with a `std::system_error`.
class TcpStream {
 public:
  explicit TcpStream(NetworkThread& network);
  ~TcpStream();
  TcpStream(const TcpStream&) = delete;
  TcpStream& operator=(const TcpStream&) = delete;

  /// May be called once, and again after a failure.
  Task<> Connect(std::string host, int port);

  /// What has arrived, at most `size` bytes; nothing when the other side has closed.
  Task<std::string> Read(std::size_t size);
  /// Sends everything, after what was written before.
  Task<> Write(std::string bytes);

  /// Cancels whatever is still going on.
  void Close();

  /// True from a successful `Connect` until `Close`, whatever the other side does.
  bool IsConnected() const;

 private:
  friend class TcpListener;
  class Connection;
  explicit TcpStream(std::shared_ptr<Connection> connection) : _connection(std::move(connection)) {}

  const std::shared_ptr<Connection> _connection;
};

/// Waits for connections from this machine.
class TcpListener {
 public:
  /// Is called on the network's thread.
  using Welcome = std::function<void(std::unique_ptr<TcpStream>)>;

  /// Takes any free port when `port` is 0 or already in use.
  TcpListener(NetworkThread& network, int port, Welcome welcome);
  /// Once this has returned, `welcome` isn't called any more. Not for the network's thread.
  ~TcpListener();
  TcpListener(const TcpListener&) = delete;
  TcpListener& operator=(const TcpListener&) = delete;

  int Port() const;

 private:
  class Acceptor;
  const std::shared_ptr<Acceptor> _acceptor;
};

}  // namespace Engine
