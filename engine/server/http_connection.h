#pragma once

#include <cstddef>
#include <functional>
#include <httplib.h>
#include <memory>
#include <openssl/bio.h>
#include <string>

#include "engine/runtime/clock.h"

namespace Engine {

/// A web client's connection. It fails when the server has waited for the client for too long, or
/// when the request is too large.
class HttpConnection final : public httplib::Stream {
 public:
  /// Whether the server goes on waiting for a client that has kept it waiting for so long. What the
  /// client sends and takes after that makes up for it.
  using Patience = std::function<bool(Seconds)>;

  /// Closes the socket at its end. `secure` is null for a connection that isn't encrypted.
  HttpConnection(int socket, SSL_CTX* secure, const Clock& clock, Patience patience);

  void SetLargestRequest(std::size_t size) { _largest_request = size; }

  ssize_t read(char* bytes, std::size_t size) override;
  ssize_t write(const char* bytes, std::size_t size) override;

  bool is_readable() const override { return true; }
  bool is_writable() const override { return true; }
  socket_t socket() const override { return _socket; }
  void get_remote_ip_and_port(std::string&, int&) const override {}
  void get_local_ip_and_port(std::string&, int&) const override {}

 private:
  template <class Step>
  ssize_t Exchange(BIO* line, Step step);
  bool WaitFor(short event);

  const int _socket;
  const Clock& _clock;
  const Patience _patience;
  Seconds _waited{0};
  std::size_t _exchanged = 0;
  std::size_t _largest_request = 64 * 1024;
  /// The library reads single bytes, so they come through a buffer. What is written goes past it.
  const std::unique_ptr<BIO, decltype([](BIO* all) { BIO_free_all(all); })> _buffer;
  BIO* _line = nullptr;
};

}  // namespace Engine
