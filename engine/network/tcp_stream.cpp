/*
 * Runs the handlers of all sockets on one thread, so the queues of reads and writes need no lock.
 * `Connect`, `Read` and `Write` of a `TcpStream` make a task, post a step to the stream's
 * `Connection` and return; the step, or a handler it leads to, settles the task. Handlers share
 * ownership of the `Connection`, which therefore outlives its stream until the last of them is
 * over. A `TcpListener` leans on its `Acceptor` in the same way; that one wraps accepted sockets
 * in streams and passes them to the `Welcome`.
 */
#include "engine/network/tcp_stream.h"

#include <asio/connect.hpp>
#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <chrono>
#include <deque>
#include <latch>
#include <optional>
#include <system_error>
#include <utility>

namespace Engine {

using asio::ip::tcp;

// `work` keeps `run` from returning while nothing is pending. Connections and acceptors share the
// loop, so the context outlives their sockets.
struct NetworkThread::Loop {
  asio::io_context context{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
};

NetworkThread::NetworkThread()
    : _loop(std::make_shared<Loop>()), _thread([loop = _loop] { loop->context.run(); }) {}

// Without the guard `run` returns as soon as nothing is pending, and the end of `_thread` joins
// it. A read still waiting on an open stream would hold up that join.
NetworkThread::~NetworkThread() {
  asio::post(_loop->context, [loop = _loop.get()] { loop->work.reset(); });
}

/// The part of a stream that lives until all that it has begun is over. All of it but the flags
/// belongs to the network's thread.
class TcpStream::Connection : public std::enable_shared_from_this<Connection> {
 public:
  explicit Connection(std::shared_ptr<NetworkThread::Loop> loop)
      : _loop(std::move(loop)), _socket(_loop->context) {}

  /// The server's end of a connection.
  Connection(std::shared_ptr<NetworkThread::Loop> loop, tcp::socket socket)
      : _loop(std::move(loop)), _socket(std::move(socket)) {
    OnOpen();
  }

  bool IsConnected() const { return _is_connected && !_is_closed; }

  /// Calls `step` on the network's thread.
  template <class Step>
  void Do(Step step) {
    // Posted even when the caller is on the network's thread, so a step never runs inside the call
    // that asked for it. Steps posted by one thread keep their order.
    asio::post(_loop->context,
               [self = shared_from_this(), step = std::move(step)]() mutable { step(*self); });
  }

  void Connect(std::string host, int port, TaskCompletionSource<> connected) {
    // The source is dropped unsettled; the tests expect such a task to come out as cancelled.
    if (_is_closed) return;
    if (_connecting || _is_connected) return Fail(connected, asio::error::already_connected);
    // The resolver would accept a port that is too large, and use only the lower bits of it.
    if (port < 1 || port > 65535) return Fail(connected, asio::error::invalid_argument);
    // Stays set until the attempt ends, which is how a second `Connect` is turned away meanwhile.
    // A failure empties it again and so permits another try.
    _connecting = std::move(connected);
    // A name server may take long to answer. On a thread of its own, the question holds up neither
    // other connections nor the end of the program.
    std::thread([loop = _loop, self = weak_from_this(), host = std::move(host), port] {
      asio::io_context context;
      std::error_code error;
      const auto addresses = tcp::resolver(context).resolve(host, std::to_string(port), error);
      // The thread shares the loop, so there is a context to post to even if the `NetworkThread`
      // has gone by now. It holds the connection only weakly: a slow answer doesn't keep an
      // abandoned one alive.
      asio::post(loop->context, [self, addresses, error] {
        if (const auto connection = self.lock()) connection->OnResolved(addresses, error);
      });
    }).detach();
  }

  void Read(std::size_t size, TaskCompletionSource<std::string> received) {
    if (!_is_connected) return Fail(received, asio::error::not_connected);
    if (_read_end) return EndRead(received);
    _reads.push_back({size, std::move(received)});
    // With more than one in the queue a reading is already in progress, and its handler will start
    // the next.
    if (_reads.size() == 1) ReadNext();
  }

  void Write(std::string bytes, TaskCompletionSource<> written) {
    if (!_is_connected) return Fail(written, asio::error::not_connected);
    if (_write_error) return Fail(written, _write_error);
    _writes.push_back({std::move(bytes), std::move(written)});
    if (_writes.size() == 1) WriteNext();
  }

  void Close() {
    // Set before the step is posted, so `IsConnected` turns false at once and whatever fails from
    // now on counts as cancelled. Closing the socket aborts the pending operations, whose handlers
    // then empty the queues. Closing twice does no harm.
    _is_closed = true;
    Do([](Connection& self) {
      self._connecting.reset();
      std::error_code ignored;
      self._socket.close(ignored);
    });
  }

 private:
  struct Reading {
    std::size_t size;
    TaskCompletionSource<std::string> received;
  };
  struct Writing {
    std::string bytes;
    TaskCompletionSource<> written;
  };

  void OnResolved(const tcp::resolver::results_type& addresses, const std::error_code& error) {
    // Has to come first: the step of `Close` may have emptied `_connecting`, and the lines below
    // dereference it. As `_is_closed` is set before that step is posted, an open connection still
    // has its source.
    if (_is_closed) return;
    if (error) return Fail(*std::exchange(_connecting, {}), error);
    // Tries the addresses in turn until one accepts, so a name with both an IPv6 and an IPv4
    // address works when only one of them answers.
    asio::async_connect(_socket, addresses,
                        [self = shared_from_this()](const std::error_code& refused, const auto&) {
                          if (!self->_is_closed) self->OnConnected(refused);
                        });
  }

  void OnConnected(const std::error_code& error) {
    const auto connecting = *std::exchange(_connecting, {});
    if (error) return Fail(connecting, error);
    // Before the result, so that whoever waited for it finds `IsConnected` true.
    OnOpen();
    connecting.SetResult();
  }

  void OnOpen() {
    std::error_code ignored;
    _socket.set_option(tcp::no_delay(true), ignored);  // messages are small and urgent
    _is_connected = true;
  }

  void ReadNext() {
    const std::size_t size = _reads.front().size;
    auto buffer = std::make_unique_for_overwrite<char[]>(size);
    // Taken before the lambda moves `buffer` away, since `get` would give null afterwards. The
    // move leaves the bytes themselves where they are.
    const auto target = asio::buffer(buffer.get(), size);
    _socket.async_read_some(target, [self = shared_from_this(), buffer = std::move(buffer)](
                                        const std::error_code& error, std::size_t count) {
      if (error) return self->EndReads(error);
      const auto received = std::move(self->_reads.front().received);
      self->_reads.pop_front();
      // The queue is in order and the next reading under way before the waiting code hears of this
      // one.
      if (!self->_reads.empty()) self->ReadNext();
      received.SetResult(std::string(buffer.get(), count));
    });
  }

  void WriteNext() {
    // Sends the whole of the front entry, in as many pieces as it takes, before the next one
    // starts; so writes never mix. The bytes aren't copied: they stay in the deque, where adding
    // at the back doesn't move the entries already there.
    asio::async_write(_socket, asio::buffer(_writes.front().bytes),
                      [self = shared_from_this()](const std::error_code& error, std::size_t) {
                        if (error) return self->EndWrites(error);
                        const auto written = std::move(self->_writes.front().written);
                        self->_writes.pop_front();
                        if (!self->_writes.empty()) self->WriteNext();
                        written.SetResult();
                      });
  }

  // A socket reports its end only once, so the error is kept for all that wait, and for later
  // calls.

  void EndReads(const std::error_code& error) {
    // Kept first, because `EndRead` looks at it. Writing has an error of its own and may go on
    // after the reads have ended.
    _read_end = error;
    for (const auto& reading : std::exchange(_reads, {})) EndRead(reading.received);
  }
  void EndRead(const TaskCompletionSource<std::string>& received) {
    // An orderly end by the other side is a result, the empty string, and not a failure.
    if (_read_end != asio::error::eof) return Fail(received, _read_end);
    received.SetResult(std::string());
  }

  void EndWrites(const std::error_code& error) {
    _write_error = error;
    for (const auto& writing : std::exchange(_writes, {})) Fail(writing.written, error);
  }

  template <class T>
  void Fail(const TaskCompletionSource<T>& source, const std::error_code& error) {
    // Asio's system category isn't the standard one. Translated, a refused connection equals
    // `std::errc::connection_refused`; errors of other categories, such as an unknown host, pass
    // unchanged.
    const bool is_from_system = error.category() == asio::error::get_system_category();
    if (_is_closed) {
      source.SetCancelled();
    } else {
      source.SetError(std::system_error(
          is_from_system ? std::error_code(error.value(), std::system_category()) : error));
    }
  }

  const std::shared_ptr<NetworkThread::Loop> _loop;
  // Declared after `_loop`, so it is destroyed while its context still exists. The same order
  // matters in `Acceptor`.
  tcp::socket _socket;
  std::optional<TaskCompletionSource<>> _connecting;
  // The first reading and the first writing are in progress; the others wait for their turn.
  std::deque<Reading> _reads;
  std::deque<Writing> _writes;
  std::error_code _read_end;
  std::error_code _write_error;
  // Atomic because `IsConnected` reads both flags from any thread. This one is never taken back;
  // the end shows in `_is_closed`.
  std::atomic<bool> _is_connected = false;
  std::atomic<bool> _is_closed = false;
};

TcpStream::TcpStream(NetworkThread& network)
    : _connection(std::make_shared<Connection>(network._loop)) {}

// Tasks still waiting are cancelled. The posted step keeps the connection alive until its socket
// is closed.
TcpStream::~TcpStream() {
  Close();
}

Task<> TcpStream::Connect(std::string host, int port) {
  TaskCompletionSource<> connected;
  auto task = connected.Task();
  _connection->Do([host = std::move(host), port, connected](Connection& connection) mutable {
    connection.Connect(std::move(host), port, std::move(connected));
  });
  return task;
}

Task<std::string> TcpStream::Read(std::size_t size) {
  TaskCompletionSource<std::string> received;
  auto task = received.Task();
  _connection->Do([size, received](Connection& connection) mutable {
    connection.Read(size, std::move(received));
  });
  return task;
}

Task<> TcpStream::Write(std::string bytes) {
  TaskCompletionSource<> written;
  auto task = written.Task();
  _connection->Do([bytes = std::move(bytes), written](Connection& connection) mutable {
    connection.Write(std::move(bytes), std::move(written));
  });
  return task;
}

void TcpStream::Close() {
  _connection->Close();
}

bool TcpStream::IsConnected() const {
  return _connection->IsConnected();
}

namespace {

tcp::acceptor Listen(asio::io_context& context, int port) {
  const tcp::endpoint wanted(asio::ip::address_v4::loopback(),
                             static_cast<asio::ip::port_type>(port));
  // Any failure to bind leads to port 0, for which the system picks a free port. If that fails
  // too, the exception leaves the constructor of `TcpListener`.
  try {
    return {context, wanted};
  } catch (const std::system_error&) {
    return {context, {wanted.address(), 0}};
  }
}

}  // namespace

class TcpListener::Acceptor : public std::enable_shared_from_this<Acceptor> {
 public:
  Acceptor(std::shared_ptr<NetworkThread::Loop> loop, int port, Welcome welcome)
      : _loop(std::move(loop)),
        _acceptor(Listen(_loop->context, port)),
        _port(_acceptor.local_endpoint().port()),
        _welcome(std::move(welcome)) {}

  int Port() const { return _port; }

  // Each accept starts the next, and the pending handler keeps the acceptor alive. The chain ends
  // when closing aborts it. It can't begin in the constructor, where `shared_from_this` doesn't
  // work yet.
  void AcceptNext() {
    _acceptor.async_accept([self = shared_from_this()](const std::error_code& error,
                                                       tcp::socket socket) {
      if (error == asio::error::operation_aborted) return;
      if (error) return self->AcceptAfterPause();
      // Runs on the network's thread, so a slow `_welcome` holds up every stream there. Plain
      // `new`, as `std::make_unique` has no access to the private constructor.
      self->_welcome(std::unique_ptr<TcpStream>(
          new TcpStream(std::make_shared<TcpStream::Connection>(self->_loop, std::move(socket)))));
      self->AcceptNext();
    });
  }

  void Close() {
    // The step borrows this latch, which lasts because `wait` returns only after the count. On the
    // network's thread the wait would never end, since the step couldn't run.
    std::latch is_closed(1);
    asio::post(_loop->context, [&] {
      _acceptor.close();
      _pause.cancel();
      is_closed.count_down();
    });
    is_closed.wait();
  }

 private:
  /// Without a free file handle the system would refuse the next one as quickly.
  void AcceptAfterPause() {
    _pause.expires_after(std::chrono::milliseconds(100));
    _pause.async_wait([self = shared_from_this()](const std::error_code& error) {
      // Cancelling doesn't reach a wait that has already run out and whose handler is queued: that
      // one comes without an error, and only `is_open` stops it.
      if (!error && self->_acceptor.is_open()) self->AcceptNext();
    });
  }

  const std::shared_ptr<NetworkThread::Loop> _loop;
  tcp::acceptor _acceptor;
  asio::steady_timer _pause{_loop->context};
  // The port really bound, which differs from the wanted one after a fallback. Read from
  // `_acceptor`, so it has to be declared after it.
  const int _port;
  const Welcome _welcome;
};

TcpListener::TcpListener(NetworkThread& network, int port, Welcome welcome)
    : _acceptor(std::make_shared<Acceptor>(network._loop, port, std::move(welcome))) {
  _acceptor->AcceptNext();
}

TcpListener::~TcpListener() {
  _acceptor->Close();
}

int TcpListener::Port() const {
  return _acceptor->Port();
}

}  // namespace Engine
