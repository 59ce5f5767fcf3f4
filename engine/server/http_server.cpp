#include "engine/server/http_server.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <fcntl.h>
#include <httplib.h>
#include <mutex>
#include <openssl/ssl.h>
#include <stdexcept>
#include <sys/socket.h>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

#include "engine/server/http_connection.h"
#include "engine/server/silent_clients.h"

namespace Engine {

namespace {

constexpr auto Host = "127.0.0.1";
/// The most bytes of all bodies that arrive at the same time. Small bodies are accepted in any
/// case.
constexpr std::size_t LargestBodies = 2 * HttpServer::LargestBody;
constexpr std::size_t SmallBody = 64 * 1024;
/// A refused body is read to its end, or its client wouldn't hear why.
constexpr std::size_t LargestRequest = 2 * HttpServer::LargestBody;
constexpr std::size_t MostThreads = 500;
/// How long a client may keep a thread waiting.
constexpr Seconds Patience{30};
/// The same for a client whose thread or memory others need, and when the server ends.
constexpr Seconds PatienceInCrowd{1};

/// A thread for each connection, so that slow clients keep nobody waiting. In a crowd the newest is
/// first: the others may be there to keep everybody waiting.
class Threads {
 public:
  Threads() = default;
  Threads(const Threads&) = delete;
  /// Returns when each connection has had its turn.
  ~Threads() {
    {
      const std::scoped_lock lock(_mutex);
      _has_ended = true;
    }
    _has_news.notify_all();
    for (std::thread& thread : _threads) thread.join();
  }

  void Add(std::function<void()> task) {
    const std::scoped_lock lock(_mutex);
    _tasks.push_back(std::move(task));
    if (_tasks.size() > _free && !AddThread()) ++_needed;
    _has_news.notify_one();
  }

  /// Whether a thread has to leave its client for one that has none. Only one thread leaves for
  /// each of those.
  bool HasToLeave() {
    const std::scoped_lock lock(_mutex);
    if (_needed == 0) return false;
    --_needed;
    return true;
  }

 private:
  bool AddThread() {
    if (_threads.size() == MostThreads) return false;
    try {
      _threads.emplace_back([this] { Work(); });
    } catch (const std::system_error&) {
      return false;  // the machine allows no more
    }
    ++_free;  // on a busy machine it may take a while to begin
    return true;
  }

  void Work() {
    std::unique_lock lock(_mutex);
    while (true) {
      _has_news.wait(lock, [this] { return _has_ended || !_tasks.empty(); });
      if (_tasks.empty()) return;
      --_free;
      const auto task = std::move(_tasks.back());
      _tasks.pop_back();
      _needed = std::min(_needed, _tasks.size());
      lock.unlock();
      task();
      lock.lock();
      ++_free;
    }
  }

  std::mutex _mutex;
  std::condition_variable _has_news;
  std::vector<std::function<void()>> _tasks;
  std::vector<std::thread> _threads;
  std::size_t _free = 0;    // threads without a task
  std::size_t _needed = 0;  // threads that have to become free
  bool _has_ended = false;
};

/// Reads the body of one request. `all` counts the bytes of all bodies that are being read.
class BodyReader {
 public:
  explicit BodyReader(std::atomic<std::size_t>& all) : _all(all) {}
  ~BodyReader() { Forget(); }
  BodyReader(const BodyReader&) = delete;

  /// The body; none when it is refused, and `status` says why.
  std::optional<std::string> Read(const httplib::ContentReader& read, int& status) {
    std::string body;
    int refusal = 0;
    std::size_t refused = 0;
    const bool is_read = read([&](const char* bytes, std::size_t size) {
      if (refusal != 0) return (refused += size) <= LargestRequest;
      _size += size;
      _all += size;
      if (_all > LargestBodies && _size > SmallBody) refusal = 503;
      if (_size > HttpServer::LargestBody) refusal = 413;
      if (refusal == 0) {
        body.append(bytes, size);
      } else {
        body = {};
        Forget();
      }
      return true;
    });
    if (is_read && refusal == 0) return body;
    if (refusal != 0) status = refusal;
    if (status < 400) status = 400;
    return {};
  }

 private:
  void Forget() { _all -= std::exchange(_size, 0); }

  std::atomic<std::size_t>& _all;
  std::size_t _size = 0;
};

}  // namespace

class HttpServer::Running final : httplib::Server {
 public:
  Running(Answer answer, const HttpServer::Options& options)
      : _answer(std::move(answer)), _on_lost(options.on_lost) {
    if (options.certificate) _security = options.certificate->ForConnections();
    const std::string any = "[^]*";
    const Handler plain = [this](const auto& request, auto& response) {
      Respond(request, {}, response);
    };
    const HandlerWithContentReader with_body = [this](const auto& request, auto& response,
                                                      const auto& read) {
      BodyReader reader(_arriving);
      auto body = reader.Read(read, response.status);
      if (body) Respond(request, *std::move(body), response);
    };
    Get(any, plain).Post(any, with_body).Put(any, with_body);
    Patch(any, with_body).Delete(any, with_body);
    set_pre_routing_handler([](const auto& request, auto& response) {
      if (request.method != "PRI" && !request.has_header("Transfer-Encoding")) {
        return HandlerResponse::Unhandled;
      }
      response.status = 411;  // the library would read such a body without a limit
      return HandlerResponse::Handled;
    });
    set_payload_max_length(LargestBody);
    set_socket_options([](int made) {
      const int yes = 1;  // a port that was just freed can be taken, one in use can't
      ::setsockopt(made, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    _url = (options.certificate ? "https://" : "http://") + std::string(Host) + ":" +
           std::to_string(Bind(options.port));
    ::listen(svr_sock_, 1000);  // the library itself lets only five connections wait
    _accepting = std::thread([this, socket = svr_sock_.load()] { Accept(socket); });
  }
  ~Running() override {
    const int socket = svr_sock_.exchange(INVALID_SOCKET);
    ::shutdown(socket, SHUT_RDWR);  // ends the wait for the next client
    _accepting.join();
    ::close(socket);
  }

  const std::string& Url() const { return _url; }

 private:
  bool HasEnded() const { return svr_sock_ == INVALID_SOCKET; }

  /// Hands over each client that has begun to speak. Until then it takes no thread.
  ///
  /// The library would stop for good when one client can't be accepted: when it has gone already,
  /// or when the machine is short of memory or file handles.
  void Accept(int socket) {
    ::fcntl(socket, F_SETFL, O_NONBLOCK);  // whoever has knocked may have gone again
    SilentClients silent(socket, _clock);
    while (!HasEnded()) {
      for (const int speaker : silent.WaitForSpeakers()) {
        if (speaker != socket) {
          _threads.Add([this, speaker] { Serve(speaker); });
        } else if (const int client = ::accept4(socket, nullptr, nullptr, SOCK_CLOEXEC);
                   client >= 0) {
          silent.Add(client);
        } else {
          if (errno == EMFILE || errno == ENFILE) silent.CloseOldest();
          std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
      }
    }
  }

  void Serve(int client) {
    HttpConnection connection(client, _security.get(), _clock, [this](Seconds waited) {
      if (waited < PatienceInCrowd) return true;
      // One body alone leaves room for another one.
      const bool is_much_arriving = _arriving > LargestBody;
      return waited < Patience && !HasEnded() && !is_much_arriving && !_threads.HasToLeave();
    });
    bool is_closed = false;
    process_request(connection, true, is_closed, [&](httplib::Request& request) {
      connection.SetLargestRequest(LargestRequest);
      request.ranges.clear();  // answers are always sent whole
    });
  }

  int Bind(int port) {
    if (port != 0 && bind_to_port(Host, port)) return port;
    const int free = bind_to_any_port(Host);
    if (free < 0) throw std::runtime_error("This machine has no free port.");
    return free;
  }

  void Respond(const httplib::Request& received, std::string body, httplib::Response& response) {
    httplib::Headers headers = received.headers;
    headers.erase("Content-Encoding");  // the body is unpacked by now
    const auto request =
        std::make_shared<const HttpRequest>(HttpRequest{.method = received.method,
                                                        .url = received.target,
                                                        .headers = {headers.begin(), headers.end()},
                                                        .body = std::move(body)});
    const auto given = std::make_shared<const HttpResponse>(_answer(*request));
    response.status = given->status == 0 ? 200 : given->status;
    std::string type = "text/plain";
    for (const auto& [name, value] : given->headers) {
      if (name == "Content-Type") {
        type = value;
      } else {
        response.set_header(name, value);
      }
    }
    const std::size_t size = given->status == 0 ? 1 : given->body.size();
    if (size == 0) return;
    response.set_content_provider(
        size, type,
        [given](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
          return given->status != 0 && sink.write(given->body.data() + offset, length);
        },
        [this, request](bool is_sent) {
          if (!is_sent && _on_lost) _on_lost(*request);
        });
  }

  const Answer _answer;
  const std::function<void(const HttpRequest&)> _on_lost;
  std::shared_ptr<SSL_CTX> _security;
  const SystemClock _clock;  // sockets carry bytes in real time
  std::atomic<std::size_t> _arriving = 0;
  std::string _url;
  Threads _threads;
  std::thread _accepting;
};

HttpServer::HttpServer(Answer answer) : HttpServer(std::move(answer), Options()) {}

HttpServer::HttpServer(Answer answer, const Options& options)
    : _running(std::make_unique<Running>(std::move(answer), options)) {}

HttpServer::~HttpServer() = default;

const std::string& HttpServer::Url() const {
  return _running->Url();
}

}  // namespace Engine
