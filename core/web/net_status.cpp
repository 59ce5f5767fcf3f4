/*
 * Turns the events of a web client into a status of online or offline and a sign of slowness. A
 * start may set the time from which requests count as late; a success or an error goes through
 * SetIsOnline to Known::Update, which tells the listeners and completes the waiting tasks. The
 * periodic check only sends requests of its own through the same client. A listener may destroy
 * the object during a call, so code that calls out holds its own copy of `_known`, and coroutines
 * ask a stop token before they touch members again.
 */
#include "core/web/net_status.h"

#include <utility>

#include "core/tasks/task_timeouts.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"

namespace Qorvel::Core::Net {

using Engine::Seconds;
using Engine::Task;

namespace {

/// Any other failure, such as an error status, proves that the network works.
bool IsFaultOfNetwork(const WebResult& result) {
  // A lost connection ends up in the default branch: the host had been reached, so it counts as a
  // sign that the network works.
  switch (result.ErrorValue().ErrorType) {
    case WebError::SslError:
    case WebError::ProgressTimeout:
    case WebError::Timeout:
    case WebError::NoDns:
    case WebError::NoInternet:
      return true;
    case WebError::UnknownError: {
      // An unknown error has only its text to go by, and either phrase counts wherever it stands
      // in the message.
      const std::string message = result.ErrorInfo()->Message();
      return message.find("Cannot connect to destination host") != std::string::npos ||
             message.find("No Internet Connection") != std::string::npos;
    }
    default:
      return false;
  }
}

}  // namespace

NetStatus::NetStatus(std::shared_ptr<WebClientBase> client, NetSettings settings)
    : _client(std::move(client)), _settings(std::move(settings)) {
  auto& events = _client->Events();
  _listening += events.OnRequestStarted([this](const WebRequestEventArgs& args) {
    NotifyRequestStarted(args.Request->TimeoutTimeSpan());
  });
  _listening += events.OnSuccess([this](const auto& args) { NotifyRequestSuccess(args); });
  _listening += events.OnError([this](const auto& args) { NotifyRequestError(args); });
}

// Only the first call gets past request_stop, so a listener may call this again and the destructor
// may follow. Since the stop is set first, a SetIsOnline from a listener has no effect any more;
// that is also why Update is called directly here. If the device was online, Update has put a new
// source into `online`, and the last line completes it so that later waiters get false.
void NetStatus::Dispose() {
  if (!_disposal.request_stop()) return;
  StopPeriodicCheck();
  _listening.Clear();
  const auto known = _known;
  known->Update(false);
  known->online.SetResult(false);
}

void NetStatus::SetIsOnline(bool is_online) {
  // The copy keeps Known alive through Update even when a listener destroys this object.
  const auto known = _known;
  if (!_disposal.stop_requested()) known->Update(is_online);
}

void NetStatus::Known::Update(bool is_online_now) {
  // The status starts as false, so a first observation of offline is no change: only `updated` and
  // `checked` are called.
  const bool has_changed = std::exchange(is_online, is_online_now) != is_online_now;
  if (has_changed && !is_online_now) online = {};
  const auto online_now = online;  // a listener may change the status again

  updated.Call();
  // SetResult returns true only for the call that completes the task, so `checked` is called once
  // in the life of the object.
  if (first_check.SetResult(true)) checked.Call();
  if (has_changed) {
    (is_online_now ? went_online : went_offline).Call();
    // Completes the source as it was before the listeners ran. If one of them has reported
    // offline, `online` is a new source by now, and those who waited on the old one would
    // otherwise never be told.
    if (is_online_now) online_now.SetResult(true);
    changed.Call();
  }
}

bool NetStatus::IsLate() const {
  return Engine::Clock::Current().RealTime() >= _lag_time;
}

// After the wait only `action` and `online` are used, which live in the coroutine, so the object
// may be gone by then. A time-out leaves `online` incomplete and gives false, as does Dispose.
Task<> NetStatus::RunWhenOnline(std::function<void(bool)> action, Seconds timeout) {
  if (_disposal.stop_requested()) co_return;
  const auto online = WaitUntilOnline();
  co_await Tasks::QTaskExtensions::EndsWithin(online, timeout);
  action(online.IsCompleted() && online.Result());
}

Task<bool> NetStatus::WaitForFirstCheck() const {
  return _disposal.stop_requested() ? Task<bool>::Done(false) : _known->first_check.Task();
}

void NetStatus::AfterFirstCheckPerformed(std::function<void(bool)> action) {
  if (_disposal.stop_requested()) return;
  _known->first_check.Task().Then(
      [&known = *_known, action = std::move(action)](const Task<bool>& performed) {
        if (performed.IsDone()) action(known.is_online);
      });
}

void NetStatus::StartPeriodicCheck() {
  if (_disposal.stop_requested() || _periodic_check) return;
  _periodic_check.emplace();
  CheckPeriodically(_periodic_check->get_token());
}

void NetStatus::StopPeriodicCheck() {
  // Destroying a stop_source does not request a stop, so this must come before the reset. The
  // reset in turn lets StartPeriodicCheck begin a new loop.
  if (_periodic_check) _periodic_check->request_stop();
  _periodic_check.reset();
}

/// Stopping also ends the pause between two tests, so that a loop that is started right afterwards
/// is the only one.
Task<> NetStatus::CheckPeriodically(std::stop_token stop) {
  while (!stop.stop_requested()) {
    co_await ActiveCheck().Ended();
    // The destructor requests this stop too, so `_settings` may be read only after the token has
    // been asked.
    if (!stop.stop_requested()) {
      co_await Engine::Delay(_settings.PeriodicCheckDelayTimeSpan, stop);
    }
  }
}

Task<> NetStatus::ActiveCheck() {
  // Taken before the wait, because the object may be gone when the answer comes.
  const auto disposal = _disposal.get_token();
  if (disposal.stop_requested() || _settings.ActiveCheckUrl.empty()) co_return;
  const WebResult result = co_await SendCheck();
  result.Request()->Dispose();
  if (disposal.stop_requested()) co_return;
  const int status = result.Response() ? result.Response()->Status() : 0;
  // The client's events report this request as well, but this report is stricter: a 204 is a
  // success to them and means offline here. A success without a status, seen as 0, is accepted.
  SetIsOnline(result.IsSuccessful() && (status == 200 || status == 0) && !_force_fail);
}

Task<WebResult> NetStatus::SendCheck() const {
  const auto request = _client->CreateRequest(
      WebMethod::Get, Format("https://{0}/", Engine::InUpperCase(_settings.ActiveCheckUrl)));
  if (!request) return Task<WebResult>::Cancelled();
  request->SetTimeoutTimeSpan(_settings.ActiveCheckTimeoutTimeSpan);
  return request->Send();
}

// While one request is watched, later ones do not move the limit. With a time-out of 15 seconds
// and a fraction of 0.5, requests are late from 7.5 seconds after the start of the watched one.
void NetStatus::NotifyRequestStarted(Seconds timeout) {
  if (std::exchange(_is_request_watched, true)) return;
  _lag_time = Engine::Clock::Current().RealTime() + _settings.LagSignalThresholdFraction * timeout;
}

void NetStatus::NotifyRequestSuccess(const WebRequestEventArgs& args) {
  // Any request that ends is measured against the limit, whether or not it is the watched one, and
  // it ends the watch. SetIsOnline comes last because a listener may destroy this object.
  _was_lagging = IsLate();
  _is_request_watched = false;
  if (!args.Request->Url().starts_with("file://")) SetIsOnline(true);
}

void NetStatus::NotifyRequestError(const WebRequestEventArgs& args) {
  if (args.Result->ErrorValue().ErrorType == WebError::Canceled) {  // says nothing of the network
    _is_request_watched = false;
    return;
  }
  if (!IsFaultOfNetwork(*args.Result)) return NotifyRequestSuccess(args);
  _is_request_watched = false;
  // A network that fails counts as offline, not as slow.
  _was_lagging = false;
  SetIsOnline(false);
}

}  // namespace Qorvel::Core::Net
