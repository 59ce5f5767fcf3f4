/*
 * Runs an httplib server on a thread of its own and hands requests of five methods, whatever their
 * path, to one answer function. The constructor binds a free port, then starts the thread, and
 * returns once the server runs, so the url can be used at once.
 */
#include "testing/http_server.h"

#include <httplib.h>
#include <thread>
#include <utility>

namespace Testing {

class HttpServer::Running {
 public:
  Running(std::unique_ptr<httplib::Server> server, const std::string& scheme, Answer answer)
      : _server(std::move(server)) {
    // Each registration below copies this handler and the answer in it, so state that the answer
    // holds by value is not shared between methods.
    const httplib::Server::Handler handler = [answer = std::move(answer)](const auto& request,
                                                                          auto& response) {
      Respond(answer, request, response);
    };
    const std::string any = ".*";
    _server->Get(any, handler).Post(any, handler).Put(any, handler);
    _server->Patch(any, handler).Delete(any, handler);
    _server->set_keep_alive_max_count(1);  // a kept connection would occupy a thread
    // Busy machines may let a client wait before it says a word.
    _server->set_keep_alive_timeout(60);
    _server->set_read_timeout(60);
    int socket = -1;
    // Keeps the descriptor for `listen` below. The callback refers to a local variable, so the
    // port must be bound before the constructor returns.
    _server->set_socket_options([&socket](int made) { socket = made; });
    _url = scheme + "://127.0.0.1:" + std::to_string(_server->bind_to_any_port("127.0.0.1"));
    ::listen(socket, 1000);  // by itself it lets five wait, and the sixth for a second
    // Without the wait that follows, an early `stop` could find nothing running, and the join
    // would never end.
    _thread = std::jthread([this] { _server->listen_after_bind(); });
    while (!_server->is_running()) std::this_thread::yield();
  }
  ~Running() { _server->stop(); }

  const std::string& Url() const { return _url; }

 private:
  static void Respond(const Answer& answer, const httplib::Request& request,
                      httplib::Response& response) {
    // `target` keeps the query, as in "/a?b=1"; `path` would lose it.
    Engine::HttpResponse given =
        answer({.method = request.method,
                .url = request.target,
                .headers = {request.headers.begin(), request.headers.end()},
                .body = request.body});
    response.status = given.status;
    for (const auto& [name, value] : given.headers) response.set_header(name, value);
    response.body = std::move(given.body);
  }

  const std::unique_ptr<httplib::Server> _server;
  std::string _url;
  // Declared last, so it is joined first, while the server it uses still exists.
  std::jthread _thread;
};

HttpServer::HttpServer(Answer answer)
    : _running(std::make_unique<Running>(std::make_unique<httplib::Server>(), "http",
                                         std::move(answer))) {}

HttpServer::HttpServer(Answer answer, const Certificate& certificate)
    : _running(std::make_unique<Running>(
          std::make_unique<httplib::SSLServer>(certificate.CertificateFile().c_str(),
                                               certificate.KeyFile().c_str()),
          "https", std::move(answer))) {}

HttpServer::~HttpServer() = default;

const std::string& HttpServer::Url() const {
  return _running->Url();
}

}  // namespace Testing
