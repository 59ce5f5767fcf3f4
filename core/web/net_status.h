#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <stop_token>

#include "core/web/net_settings.h"
#include "core/web/web_client_base.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Net {

/// Whether the device is online, and whether the network is slow. It learns this from every request
/// of the web client, and from a test of its own while the periodic check runs. Whoever hears of it
/// may destroy it. For the main thread.
class NetStatus {
 public:
  using Listener = std::function<void()>;

  NetStatus(std::shared_ptr<WebClientBase> client, NetSettings settings);
  ~NetStatus() { Dispose(); }
  NetStatus(const NetStatus&) = delete;
  NetStatus& operator=(const NetStatus&) = delete;

  // Called in this order after each observation. All but the first are called only when something
  // has changed.
  Engine::Handle OnConnectionUpdated(Listener listener) {
    return _known->updated.Add(std::move(listener));
  }
  Engine::Handle OnFirstCheckPerformed(Listener listener) {
    return _known->checked.Add(std::move(listener));
  }
  Engine::Handle OnWentOnline(Listener listener) {
    return _known->went_online.Add(std::move(listener));
  }
  Engine::Handle OnWentOffline(Listener listener) {
    return _known->went_offline.Add(std::move(listener));
  }
  Engine::Handle OnStatusChanged(Listener listener) {
    return _known->changed.Add(std::move(listener));
  }

  /// False until the first observation.
  bool IsOnline() const { return _known->is_online; }
  /// Reports what a request has shown.
  void SetIsOnline(bool is_online);
  /// Whether the request that is being watched is late, or the last one was.
  bool IsLagging() const { return (_is_request_watched && IsLate()) || _was_lagging; }

  /// Both end with true, and with false after `Dispose`.
  Engine::Task<bool> WaitUntilOnline() const { return _known->online.Task(); }
  Engine::Task<bool> WaitForFirstCheck() const;

  // These two never call an `action` that comes after `Dispose`.

  /// Calls `action` with true once the device is online, or with false after `timeout` in real
  /// time; 0 is endless.
  Engine::Task<> RunWhenOnline(std::function<void(bool)> action, Engine::Seconds timeout);
  /// Calls `action` with whether the device is online, as soon as that is known.
  void AfterFirstCheckPerformed(std::function<void(bool)> action);

  void StartPeriodicCheck();
  void StopPeriodicCheck();
  /// One test, by a request to the host of the settings; none without a host.
  Engine::Task<> ActiveCheck();
  /// Makes every active test fail.
  void SetForceFailPeriodicCheck(bool force) { _force_fail = force; }

  void Dispose();

 private:
  /// What is known, and who is told. Calls keep it until everybody has heard, even when one of
  /// those destroys the rest.
  struct Known {
    void Update(bool is_online_now);

    Engine::Listeners<> updated;
    Engine::Listeners<> checked;
    Engine::Listeners<> went_online;
    Engine::Listeners<> went_offline;
    Engine::Listeners<> changed;

    bool is_online = false;
    Engine::TaskCompletionSource<bool> online;  // a new one whenever the device goes offline
    const Engine::TaskCompletionSource<bool> first_check;
  };

  void NotifyRequestStarted(Engine::Seconds timeout);
  void NotifyRequestSuccess(const WebRequestEventArgs& args);
  void NotifyRequestError(const WebRequestEventArgs& args);
  bool IsLate() const;
  Engine::Task<> CheckPeriodically(std::stop_token stop);
  Engine::Task<WebResult> SendCheck() const;

  const std::shared_ptr<WebClientBase> _client;
  const NetSettings _settings;
  const std::shared_ptr<Known> _known = std::make_shared<Known>();
  Engine::Lifetime _listening;

  /// One request at a time is watched. From this time on it is late, and so are those beside it.
  Engine::Seconds _lag_time = Engine::Seconds::max();
  bool _is_request_watched = false;
  bool _was_lagging = false;

  std::optional<std::stop_source> _periodic_check;
  std::stop_source _disposal;
  bool _force_fail = false;
};

}  // namespace Qorvel::Core::Net
