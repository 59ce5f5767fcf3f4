#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/network/http.h"
#include "engine/server/certificate.h"

namespace Engine {

/// A web server for this machine alone.
class HttpServer {
 public:
  /// The most bytes that a request may bring along.
  static constexpr std::size_t LargestBody = 8 * 1024 * 1024;

  /// Called on the server's threads, several at once. The url of the request is the path with what
  /// follows, and its body is unpacked. An answer with the status 0 breaks the connection off.
  using Answer = std::function<HttpResponse(const HttpRequest&)>;

  struct Options {
    /// Any free port is taken when this is 0 or already in use.
    int port = 0;
    /// Makes the connection secure.
    std::optional<Certificate> certificate;
    /// Hears of requests whose answers didn't reach the client. On the server's threads.
    std::function<void(const HttpRequest&)> on_lost;
  };

  /// On any free port.
  explicit HttpServer(Answer answer);
  HttpServer(Answer answer, const Options& options);
  /// Returns when no request is being answered any more.
  ~HttpServer();

  /// "http://127.0.0.1:1234", without a slash at the end.
  const std::string& Url() const;

 private:
  class Running;
  const std::unique_ptr<Running> _running;
};

}  // namespace Engine
