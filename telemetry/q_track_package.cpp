/*
 * Turns the steps of the application's life and the first sign-in into telemetry. `_has_started`
 * is the gate for events and for refreshed launch ids: a start opens it, a stop or `Dispose`
 * closes it. Visits are logged on a start and on a resume, provided there is a session.
 */
#include "telemetry/q_track_package.h"

#include "core/dispatchers/time_util.h"

namespace Qorvel::Metrics::QTrack {

QTrackPackage::QTrackPackage(std::shared_ptr<BatchedTrackService> service,
                             std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                             std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                             std::shared_ptr<Core::Util::Preferences> preferences,
                             Core::Util::ApplicationLifecycle& lifecycle)
    : _service(std::move(service)),
      _client(std::move(client)),
      _device_info(std::move(device_info)),
      _preferences(std::move(preferences)),
      _on_ready(_client->OnReady([this] { OnUserAuthenticated(); })) {
  _listening += lifecycle.OnStarted([this] { OnStarted(); });
  _listening += lifecycle.OnPaused([this](bool paused) { OnPaused(paused); });
  _listening += lifecycle.OnStopped([this] { OnStopped(); });
}

void QTrackPackage::Dispose() {
  _has_started = false;
  _on_ready.End();
  _listening.Clear();
}

std::int64_t QTrackPackage::DateTimeToTimestampUtc(Engine::UtcTime date) {
  using namespace Core::Util;
  return date == TimeUtil::EarliestDate ? 0 : TimeUtil::DateTimeToTimestamp(date);
}

std::string QTrackPackage::GetPrefsKey(std::string_view sub_key) const {
  return Core::Format("Qorvel_Metrics_QTrack_{0}_{1}", sub_key, _client->Settings().QorvelAppId);
}

bool QTrackPackage::LogEvent(QTrackPlayerDemographicsData player) const {
  // `player` is a copy, so the app id set below doesn't change the caller's data.
  if (!_has_started || !player.HasSource()) return false;
  player.SourceAppId = _client->Settings().QorvelAppId;
  return _service->Log(player).IsSuccessful();
}

void QTrackPackage::OnStartInteractive() {
  // Logs no visit by itself; the next one carries the flag as `Active`.
  _is_interactive = true;
  RefreshAppLoadId("QTrackCore.OnStartInteractive");
}

void QTrackPackage::OnStopInteractive() {
  _is_interactive = false;
  RefreshAppLoadId("QTrackCore.OnStopInteractive");
}

void QTrackPackage::OnStarted() {
  // Must come first: `LogVisit` goes through `LogEvent`, which refuses everything until this is
  // set.
  _has_started = true;
  _service->InitializeAppLoadId("QTrackCore.OnAppStarted", true);
  LogVisit();
}

void QTrackPackage::OnPaused(bool paused) {
  RefreshAppLoadId(paused ? "QTrackCore.OnAppPaused" : "QTrackCore.OnAppResumed");
  // Comes after the refresh, so that the visit follows the new id. A pause logs none.
  if (!paused) LogVisit();
}

void QTrackPackage::OnStopped() {
  // Must come before the flag is cleared, or `RefreshAppLoadId` would do nothing.
  RefreshAppLoadId("QTrackCore.OnAppShutdown");
  _has_started = false;
}

void QTrackPackage::OnUserAuthenticated() {
  // Only the first sign-in matters here, so later ones aren't listened for.
  _on_ready.End();
  const std::string network = _client->Session()->Snid.ToString();
  const int client_id = _device_info->ClientId();
  // One key for each pair of network and client, such as
  // "Qorvel_QDK_20_Services_Track_Install_QisGameAccount_3". Changing its form would make known
  // installs count as new.
  const std::string key =
      Core::Format("Qorvel_QDK_20_Services_Track_Install_{0}_{1}", network, client_id);
  if (!_preferences->GetString(key).empty()) return;
  QTrackPlayerAuthEvent event{.Channel = network};
  event.ClientId = client_id;
  LogEvent(event);
  _preferences->SetString(key, "1");
}

void QTrackPackage::RefreshAppLoadId(const char* action) const {
  if (_has_started) _service->RefreshAppLoadId(action, true);
}

void QTrackPackage::LogVisit() const {
  const auto session = _client->Session();
  // Before the first sign-in there may be no session, and then a start logs no visit.
  if (!session) return;
  LogEvent(QTrackPlayerActiveEvent{.SNUId = session->Snid.ToString(), .Active = _is_interactive});
}

}  // namespace Qorvel::Metrics::QTrack
