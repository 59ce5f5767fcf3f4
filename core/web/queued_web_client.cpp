/*
 * Lets requests through in the order in which they were added, up to a set number at once and only
 * while online. The line holds callbacks rather than requests: `QueuedRequest::Send` adds one
 * that, at its turn, creates the real request with the inner client, hands its settings over and
 * sends it. When that request ends, `End` passes the result on and frees the slot, which makes
 * `Pump` look for the next item. Offline, `Pump` starts a single wait of limited length, after
 * which the queue either goes on or fails what is in line.
 */
#include "core/web/queued_web_client.h"

#include <deque>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "core/tasks/task_timeouts.h"
#include "core/text/text.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core::Net {

using Engine::Seconds;
using Engine::Task;

namespace {

/// "00:00:05"
std::string ClockText(Seconds time) {
  // Fractions of a second are dropped, so 65.9 s becomes "00:01:05".
  const std::chrono::hh_mm_ss parts(std::chrono::floor<std::chrono::seconds>(time));
  return Format("{0:00}:{1:00}:{2:00}", parts.hours().count(), parts.minutes().count(),
                parts.seconds().count());
}

}  // namespace

class QueuedWebClient::Queue : public std::enable_shared_from_this<Queue> {
 public:
  /// Called when it is the item's turn, or with the reason why it will never be sent.
  using Item = std::function<void(const std::optional<std::string>& failure)>;

  Queue(std::shared_ptr<WebClientBase> client, std::shared_ptr<NetStatus> status,
        const NetSettings& settings)
      : _client(std::move(client)),
        _status(std::move(status)),
        _max_concurrent_requests(static_cast<std::size_t>(settings.MaxConcurrentRequests)),
        _patience(settings.WebQueueWaitForInternetTimeoutTimeSpan) {}

  WebClientBase& Client() { return *_client; }

  // When 256 items are waiting already, the new one is dropped without being called, and the
  // caller has to report that. Otherwise it may have run before this returns.
  bool Add(Item item) {
    const bool has_room = _items.size() < MaxRequestQueueSize;
    if (has_room) _items.push_back(std::move(item));
    Pump();
    return has_room;
  }

  /// The queue keeps running requests alive: whoever sent them may have let go of them.
  void BeginRequest(SharedRequest request) { _active_requests.insert(std::move(request)); }
  void EndRequest(const SharedRequest& request) {
    _active_requests.erase(request);
    Pump();
  }

 private:
  void Pump() {
    // Items may add others or end requests, which leads back here. The outer loop reads its
    // conditions anew each round and picks those up, so the inner call has nothing to do.
    if (std::exchange(_is_pumping, true)) return;
    const auto self = shared_from_this();  // an item may end the client
    while (!_items.empty() && _status->IsOnline() &&
           _active_requests.size() < _max_concurrent_requests) {
      // The item leaves the line before it runs, so nothing it calls can meet it there again. An
      // exception that got out of here would leave `_is_pumping` set and stop the queue for good.
      Engine::RunGuarded(Take(), std::nullopt);
    }
    _is_pumping = false;
    // One wait serves the whole line, so items added in the meantime share the patience that is
    // left rather than starting their own.
    if (!_items.empty() && !_status->IsOnline() && !_is_waiting) WaitForInternet();
  }

  void WaitForInternet() {
    if (_patience <= Seconds{0}) return Purge("No Internet connection, failing immediately.");
    // Set before the wait begins, because a wait that ended at once would clear it inside the call
    // below.
    _is_waiting = true;
    GoOnAfter(_status->WaitUntilOnline(), _patience, weak_from_this());
  }

  // Static and with a weak pointer, so that a pending wait doesn't keep the queue alive. The
  // arguments are taken by value since they have to last beyond the first suspension.
  static Task<> GoOnAfter(Task<bool> online, Seconds patience, std::weak_ptr<Queue> queue) {
    co_await Tasks::QTaskExtensions::EndsWithin(online, patience);
    const auto self = queue.lock();
    if (!self) co_return;
    // Cleared before any item runs, so that one which adds another while offline can begin a new
    // wait.
    self->_is_waiting = false;
    if (online.IsDone() && online.Result()) {
      self->Pump();
    } else {
      self->Purge("No Internet connection after " + ClockText(patience));
    }
  }

  void Purge(const std::string& reason) {
    // The line is emptied first. What an item adds while it hears of the failure goes into the new
    // line and isn't purged with the old one.
    for (const auto& item : std::exchange(_items, {})) {
      Engine::RunGuarded(item, "Purging all web requests: " + reason);
    }
  }

  Item Take() {
    Item item = std::move(_items.front());
    _items.pop_front();
    return item;
  }

  const std::shared_ptr<WebClientBase> _client;
  const std::shared_ptr<NetStatus> _status;
  const std::size_t _max_concurrent_requests;
  const Seconds _patience;
  std::deque<Item> _items;
  std::set<SharedRequest> _active_requests;
  bool _is_pumping = false;
  bool _is_waiting = false;
};

class QueuedWebClient::QueuedRequest final : public WebRequestBase {
 public:
  QueuedRequest(std::shared_ptr<WebEvents> client_events, std::weak_ptr<Queue> queue)
      : WebRequestBase(std::move(client_events)), _queue(std::move(queue)) {}

  Task<WebResult> Send() override {
    const auto queue = _queue.lock();
    if (IsDisposed() || !queue) {
      return Task<WebResult>::Done(Fail(WebError::UnknownError, "QueuedRequest is disposed"));
    }
    // A second call fails on its own and leaves the task of the first untouched.
    if (HasSent()) return Task<WebResult>::Done(Fail(WebError::UnknownError, "sent"));
    NoteSent();
    const Engine::TaskCompletionSource<WebResult> source;
    const auto self = std::static_pointer_cast<QueuedRequest>(shared_from_this());
    // The callback owns the request, which therefore survives in the line after its sender has let
    // go of it.
    const bool is_queued = queue->Add([self, source](const std::optional<std::string>& failure) {
      if (failure) {
        source.SetResult(self->Fail(WebError::UnknownError, *failure));
        self->Dispose();
      } else {
        self->SendNow(source);
      }
    });
    // A refused callback is never called, so the result is set just once.
    if (!is_queued) source.SetResult(Fail(WebError::UnknownError, "QueuedRequest is overflown"));
    return source.Task();
  }

  float Progress() const override { return _wrapped ? _wrapped->Progress() : 0; }
  float UploadProgress() const override { return _wrapped ? _wrapped->UploadProgress() : 0; }

  void SetHoldCompletion(bool hold) override {
    WebRequestBase::SetHoldCompletion(hold);
    if (_wrapped) _wrapped->SetHoldCompletion(hold);
  }

  // A request disposed while in line keeps its place. `SendNow` finds no wrapped request at its
  // turn and fails it then.
  void Dispose() override {
    WebRequestBase::Dispose();
    if (_wrapped) _wrapped->Dispose();
  }

 private:
  void SendNow(const Engine::TaskCompletionSource<WebResult>& source) {
    const auto queue = _queue.lock();
    if (queue && !IsDisposed()) {
      _wrapped = queue->Client().CreateRequest(Method(), Url(), Bytes());
    }
    // Past this check `queue` is set too, because `_wrapped` is made only where both conditions
    // held.
    if (!_wrapped) {
      source.SetResult(Fail(WebError::UnknownError, "QueuedRequest is disposed"));
      return;
    }
    _wrapped->Headers() = Headers();
    _wrapped->SetTimeoutTimeSpan(TimeoutTimeSpan());
    _wrapped->SetProgressTimeoutTimeSpan(ProgressTimeoutTimeSpan());
    _wrapped->SetHoldCompletion(HoldCompletion());
    // Has to come before sending: if the request ended at once, `EndRequest` would find nothing to
    // erase, and the slot added afterwards would stay taken.
    queue->BeginRequest(shared_from_this());
    RaiseStarted();
    // Held weakly here, as `_active_requests` keeps the request alive until `End`.
    _wrapped->Send().Then([source, weak_self = weak_from_this()](const Task<WebResult>& sending) {
      if (const auto self = weak_self.lock()) {
        static_cast<QueuedRequest&>(*self).End(source, sending);
      }
    });
  }

  void End(const Engine::TaskCompletionSource<WebResult>& source, const Task<WebResult>& sending) {
    if (sending.IsDone()) {
      RaiseEnded(sending.Result());
      source.SetResult(sending.Result());
    } else {
      source.SetCancelled();
    }
    // Needed for a cancelled request as well, or its slot would never be free again.
    if (const auto queue = _queue.lock()) queue->EndRequest(shared_from_this());
  }

  // Weak, because the queue owns requests through its items and `_active_requests`. A strong
  // pointer would close a ring.
  const std::weak_ptr<Queue> _queue;
  SharedRequest _wrapped;
};

QueuedWebClient::QueuedWebClient(std::shared_ptr<WebClientBase> client,
                                 std::shared_ptr<NetStatus> status, const NetSettings& settings)
    : _queue(std::make_shared<Queue>(std::move(client), std::move(status), settings)),
      _settings(settings) {}

// Shares the line with the requests but takes no slot: `BeginRequest` isn't called for it, so
// several may start in a row during one `Pump`.
bool QueuedWebClient::QueueDelayedRequest(std::function<void(bool failure)> start) {
  return _queue->Add([start = std::move(start)](const std::optional<std::string>& failure) {
    start(failure.has_value());
  });
}

SharedRequest QueuedWebClient::MakeRequest(std::shared_ptr<WebEvents> client_events) {
  auto request = std::make_shared<QueuedRequest>(std::move(client_events), _queue);
  request->SetTimeoutTimeSpan(_settings.DefaultTimeoutTimeSpan);
  request->SetProgressTimeoutTimeSpan(_settings.DefaultProgressTimeoutTimeSpan);
  return request;
}

}  // namespace Qorvel::Core::Net
