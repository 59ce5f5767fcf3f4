#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/network/http.h"
#include "testing/certificate.h"

namespace Testing {

/// A web server on this machine. `answer` is called on the server's threads, several at once; the
/// url of its request is the path with what follows.
class HttpServer {
 public:
  using Answer = std::function<Engine::HttpResponse(const Engine::HttpRequest&)>;

  explicit HttpServer(Answer answer);
  /// With a secure connection.
  HttpServer(Answer answer, const Certificate& certificate);
  ~HttpServer();

  /// "http://127.0.0.1:1234", without a slash at the end.
  const std::string& Url() const;

 private:
  class Running;
  const std::unique_ptr<Running> _running;
};

}  // namespace Testing
