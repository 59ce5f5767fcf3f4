#include "engine/network/http_client.h"

#include <algorithm>
#include <csignal>
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/network/http_transfer.h"

namespace Engine {

/// All transfers on their way. Other threads only leave them in a list, and wake curl to read it.
class HttpClient::Transfers final : public HandleOwner,
                                    public std::enable_shared_from_this<Transfers> {
 public:
  explicit Transfers(std::string trusted_certificate)
      : _trusted_certificate(std::move(trusted_certificate)) {}
  ~Transfers() { curl_multi_cleanup(_multi); }

  std::uint64_t NextId() { return ++_last_id; }

  void Add(std::unique_ptr<HttpTransfer> transfer, Seconds timeout) {
    const std::scoped_lock lock(_mutex);  // even a very short timer finds the transfer
    if (timeout > Seconds{0}) {
      transfer->SetTimer(
          Clock::Current().After(timeout, [weak_self = weak_from_this(), id = transfer->Id()] {
            if (const auto self = weak_self.lock()) self->GiveUp(id, "Request timeout");
          }));
    }
    _arrived.push_back(std::move(transfer));
    curl_multi_wakeup(_multi);
  }

  void EndHandle(std::uint64_t id) override { GiveUp(id, {}); }

  /// Ends the transfer with `error`, or cancels it when that is empty.
  void GiveUp(std::uint64_t id, std::string error) {
    const std::scoped_lock lock(_mutex);
    _given_up.emplace_back(id, std::move(error));
    curl_multi_wakeup(_multi);
  }

  void Run(const std::stop_token& stop) {
    const std::stop_callback wake(stop, [this] { curl_multi_wakeup(_multi); });
    while (!stop.stop_requested()) {
      ReadWord();
      int running = 0;
      curl_multi_perform(_multi, &running);
      EndFinished();
      curl_multi_poll(_multi, nullptr, 0, 60'000, nullptr);
    }
    while (!_running.empty()) Take(_running.begin()->first);
  }

 private:
  void ReadWord() {
    std::vector<std::unique_ptr<HttpTransfer>> arrived;
    std::vector<std::pair<std::uint64_t, std::string>> given_up;
    {
      const std::scoped_lock lock(_mutex);
      arrived.swap(_arrived);
      given_up.swap(_given_up);
    }
    for (auto& transfer : arrived) Start(std::move(transfer));
    for (auto& [id, error] : given_up) {
      const auto found = std::ranges::find_if(
          _running, [&](const auto& entry) { return entry.second->Id() == id; });
      if (found == _running.end()) continue;
      const auto transfer = Take(found->first);
      if (!error.empty()) transfer->EndWith(std::move(error));
    }
  }

  void Start(std::unique_ptr<HttpTransfer> transfer) {
    CURL* easy = transfer->Start(_trusted_certificate);
    if (!easy) return;
    curl_multi_add_handle(_multi, easy);
    _running[easy] = std::move(transfer);
  }

  void EndFinished() {
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(_multi, &left)) {
      const CURLcode outcome = message->data.result;
      auto transfer = Take(message->easy_handle);
      if (outcome == CURLE_OK && transfer->TakeRedirect()) {
        Start(std::move(transfer));
      } else {
        transfer->End(outcome);
      }
    }
  }

  /// Removes a transfer. If it is destroyed before it has ended, its task is cancelled.
  std::unique_ptr<HttpTransfer> Take(CURL* easy) {
    curl_multi_remove_handle(_multi, easy);
    return std::move(_running.extract(easy).mapped());
  }

  const std::string _trusted_certificate;
  CURLM* const _multi = curl_multi_init();
  std::atomic<std::uint64_t> _last_id = 0;
  std::map<CURL*, std::unique_ptr<HttpTransfer>> _running;

  std::mutex _mutex;
  std::vector<std::unique_ptr<HttpTransfer>> _arrived;
  std::vector<std::pair<std::uint64_t, std::string>> _given_up;
};

namespace {

/// A connection that breaks while curl writes to it is an error of that request, not a signal that
/// ends the program.
void IgnoreBrokenPipes() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}

}  // namespace

HttpClient::HttpClient(std::filesystem::path trusted_certificate)
    : _transfers(std::make_shared<Transfers>(trusted_certificate.string())),
      _thread([transfers = _transfers](const std::stop_token& stop) {
        IgnoreBrokenPipes();
        transfers->Run(stop);
      }) {}

HttpClient::~HttpClient() {
  // The routine that waited for an answer may destroy the client on the client's own thread, which
  // can't wait for itself.
  if (_thread.get_id() != std::this_thread::get_id()) return;
  _thread.request_stop();
  _thread.detach();
}

HttpCall HttpClient::Send(HttpRequest request) {
  const auto id = _transfers->NextId();
  const Seconds timeout = request.timeout;
  auto transfer = std::make_unique<HttpTransfer>(id, std::move(request));
  HttpCall call(transfer->Response(), transfer->Progress(), Handle(_transfers, id));
  _transfers->Add(std::move(transfer), timeout);
  return call;
}

}  // namespace Engine
