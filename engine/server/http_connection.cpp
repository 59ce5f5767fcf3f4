#include "engine/server/http_connection.h"

#include <algorithm>
#include <openssl/ssl.h>
#include <poll.h>
#include <utility>

namespace Engine {

namespace {

/// In bytes a second. Who is as fast may take as long as it needs.
constexpr double SlowestPace = 8 * 1024;

}  // namespace

HttpConnection::HttpConnection(int socket, SSL_CTX* secure, const Clock& clock, Patience patience)
    : _socket(socket),
      _clock(clock),
      _patience(std::move(patience)),
      _buffer(BIO_new(BIO_f_buffer())),
      _line(BIO_new_socket(socket, BIO_CLOSE)) {
  BIO_socket_nbio(socket, 1);
  if (secure) _line = BIO_push(BIO_new_ssl(secure, 0), _line);
  BIO_push(_buffer.get(), _line);
}

ssize_t HttpConnection::read(char* bytes, std::size_t size) {
  const ssize_t count = Exchange(
      _buffer.get(), [&] { return BIO_read(_buffer.get(), bytes, static_cast<int>(size)); });
  return _exchanged > _largest_request ? -1 : count;
}

ssize_t HttpConnection::write(const char* bytes, std::size_t size) {
  return Exchange(_line, [&] { return BIO_write(_line, bytes, static_cast<int>(size)); });
}

/// Repeats the step until the client is ready for it.
template <class Step>
ssize_t HttpConnection::Exchange(BIO* line, Step step) {
  while (true) {
    const int count = step();
    if (count > 0) {
      _exchanged += static_cast<std::size_t>(count);
      _waited = std::max(Seconds(0), _waited - Seconds(count / SlowestPace));
    }
    if (count > 0 || !BIO_should_retry(line)) return count;
    if (!WaitFor(BIO_should_read(line) ? POLLIN : POLLOUT)) return -1;
  }
}

/// False when the client has taken too long.
bool HttpConnection::WaitFor(short event) {
  constexpr int MostMilliseconds = 200;
  const Seconds begin = _clock.RealTime();
  pollfd ready{.fd = _socket, .events = event, .revents = 0};
  ::poll(&ready, 1, MostMilliseconds);
  _waited += _clock.RealTime() - begin;
  return _patience(_waited);
}

}  // namespace Engine
