#include "analytics/analytics_service.h"

#include <array>
#include <cmath>

#include "core/device/release_info.h"
#include "core/text/text.h"
#include "telemetry/events/client_events.h"
#include "telemetry/events/install_calls.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;
using Qdk::Services::Track::QTrackPackageVersion;
using Qdk::Services::Track::QTrackQdkRelease;
using Qdk::Services::Track::VisitCall;

AnalyticsService::AnalyticsService(const Parts& parts, const Core::QdkSettings& app)
    : _telemetry(parts.Telemetry),
      _client(parts.Client),
      _preferences(parts.Preferences),
      _log(parts.Log),
      _app(app),
      _sessions(_telemetry, _preferences, app.AppId),
      _profile(_telemetry, _preferences, parts.Device, app),
      _frames(_telemetry, SessionId(), _log),
      _activities(_telemetry, _hooks, _place, SessionId(), _log),
      _on_ready(_client->OnReady([this] { OnSignedIn(); })) {
  _listening += parts.Lifecycle->OnPaused([this](bool is_paused) { OnPaused(is_paused); });
  _listening += parts.Lifecycle->OnStopped([this] { OnStopped(); });
  _listening += parts.HeartBeat->OnHeartBeat([this] {
    _sessions.Beat();
    _activities.Beat();
  });
}

void AnalyticsService::OnAppStarted() {
  if (HasStarted()) return;
  _telemetry->InitializeAppLoadId("OnAppStarted", true);
  _profile.NoteInstall();
  if (_sessions.Start()) TellOfVersions();
  _load.Begin(LoadType::ColdBoot);
  _hooks.Raise(AppStarted());
}

void AnalyticsService::OnPaused(bool is_paused) {
  if (!HasStarted()) return;
  if (is_paused) {
    _load.Pause();
    _activities.Pause();
    _sessions.Pause();
    _telemetry->RefreshAppLoadId("OnAppPaused", true);
    _hooks.Raise(AppPaused());
    _telemetry->SendImmediately();
  } else {
    _load.Begin(LoadType::AfterResume);
    _activities.Resume();
    _sessions.Resume();
    TellOfVisit();
    _telemetry->RefreshAppLoadId("OnAppResumed", true);
    _hooks.Raise(AppResumed());
  }
}

void AnalyticsService::OnStopped() {
  if (!HasStarted()) return;
  _sessions.Stop();
  _telemetry->RefreshAppLoadId("OnAppShutdown", true);
  _hooks.Raise(AppShutdown());
}

void AnalyticsService::OnRenewSession(bool is_offline) {
  if (!HasStarted() || !_network) return;
  _sessions.Renew(is_offline);
  _telemetry->RefreshAppLoadId("OnRenewSession", true);
  _hooks.Raise(SessionRenewed{is_offline});
}

void AnalyticsService::OnCrash(const std::string& info) {
  const std::string text = info.empty() ? "None" : info;
  const Engine::Seconds length = _sessions.Length();
  if (_log) {
    _log->LogCrash(text, length, {_place.ToString(), SessionId()});
  } else {
    _telemetry->LogCount("crash", static_cast<std::int64_t>(length.count()),
                         {.Kingdom = "error", .Genus = _app.AppVersion}, text);
  }
  if (HasStarted()) {
    _sessions.Store();
    _telemetry->RefreshAppLoadId("OnCrash", true);
  }
  _hooks.Raise(Crash{text});
}

void AnalyticsService::OnStartInteractive(const std::string& user_data) {
  const auto load = HasStarted() ? _load.End() : std::nullopt;
  if (!load) return;  // players play already
  _place.UserData = user_data;
  Tell(*load);
  _is_interactive = true;
  _has_been_interactive = true;
  _sessions.SetActive();
  TellOfVisit();
  _telemetry->RefreshAppLoadId("OnStartInteractive", true);
  _hooks.Raise(InteractiveStarted{user_data});
}

void AnalyticsService::Tell(const LoadTime::Load& load) const {
  constexpr std::array Types{"cold_boot", "after_resume", "phase_transition"};
  const char* type = Types[static_cast<std::size_t>(load.Type)];
  if (_log) return _log->LogLoadTime(type, load.Duration, {_place.ToString(), SessionId()});
  _telemetry->LogCount("performance", std::llrint(load.Duration.count()),
                       {.Kingdom = "load_time",
                        .Phylum = "load_screen",
                        .Class = "total_time",
                        .Family = type,
                        .Genus = _app.AppVersion},
                       _place.UserData);
}

void AnalyticsService::OnStopInteractive() {
  if (!HasStarted() || !_is_interactive) return;
  _is_interactive = false;
  _load.Begin(LoadType::AfterStopInteractive);
  _telemetry->RefreshAppLoadId("OnStopInteractive", true);
  _hooks.Raise(InteractiveStopped());
}

void AnalyticsService::TrackFrameTime(double milliseconds) {
  if (!HasStarted() || !IsTime(milliseconds)) return;
  const FrameTime frame{_place, milliseconds};
  if (_hooks.IsTold(frame)) _frames.Add(_place, milliseconds);
  _hooks.Raise(frame);
}

void AnalyticsService::OnSignedIn() {
  if (!HasStarted()) return;
  _on_ready.End();
  _network = _client->Session()->Snid;
  _profile.TellOfInstall(*_network);
  TellOfVisit();
  _profile.TellOfPlayer(SessionId());
  _hooks.Raise(UserAuthenticated{*_network});
}

Telemetry AnalyticsService::NowTelling() const {
  const auto session = _client->Session();
  return {*_telemetry, SessionId(), session ? std::optional(session->Qid) : std::nullopt};
}

void AnalyticsService::TellOfVersions() {
  const std::string key = "Qorvel_Metrics_Analytics_package_tracking_app_version_" + _app.AppId;
  if (_preferences->GetString(key) == _app.AppVersion) return;
  const Core::ReleaseInfo release;
  _telemetry->Log(QTrackQdkRelease{.PackageLanguage = QTrackQdkRelease::EPackageLanguage::CSharp,
                                   .PackageVersion = release.VersionStatString(),
                                   .IndividualPackageDetails = release.PackageStatString()});
  for (const auto& package : Core::Packages()) {
    _telemetry->Log(QTrackPackageVersion{.PackageName = std::string(package.PackageName),
                                         .PackageVersion = std::string(package.PackageVersion),
                                         .SdkType = QTrackPackageVersion::ESdkType::Qdk,
                                         .Language = "csharp"});
  }
  _telemetry->Log(QTrackPackageVersion{.PackageName = "engine_3d",
                                       .PackageVersion = "unknown",
                                       .SdkType = QTrackPackageVersion::ESdkType::Sdk3p});
  _preferences->SetString(key, _app.AppVersion);
  _preferences->Save();
}

void AnalyticsService::TellOfVisit() {
  constexpr auto BetweenVisits = 12h;
  const Engine::UtcTime now = Engine::Clock::Current().UtcNow();
  if (_last_visit && std::chrono::abs(now - *_last_visit) < BetweenVisits) return;
  _last_visit = now;
  _telemetry->Log(VisitCall{.IsActive = _has_been_interactive,
                            .Channel = _network ? _network->ToString() : ""});
}

}  // namespace Qorvel::Metrics::Analytics
