/*
 * Turns what happens to the application into telemetry: sessions, installs, visits, load times,
 * frame times, crashes and activities. Follow connects the lifecycle, the heartbeat and the client
 * to the On... methods, which a game can also call directly. These check first whether the service
 * can be used, then update the parts, then refresh the app load id where that is due, and raise
 * their hook late, so that listeners find the new state. OnAppStarted has to come before calls
 * that need a running session, and after Dispose calls are refused.
 */
#include "analytics/analytics_service.h"

#include <array>
#include <cmath>
#include <stdexcept>

#include "core/device/release_info.h"
#include "core/results/preconditions.h"
#include "core/text/text.h"
#include "telemetry/events/client_events.h"
#include "telemetry/events/install_calls.h"

namespace Qorvel::Metrics::Analytics {

using Core::ErrorHandling::Preconditions;
using Qdk::Services::Track::LogResult;
using Qdk::Services::Track::QTrackPackageVersion;
using Qdk::Services::Track::QTrackQdkRelease;
using Qdk::Services::Track::TrackEvent;
using Qdk::Services::Track::VisitCall;

namespace {

// Throws rather than returning false, so that no service comes into being with settings that fail
// their check.
AnalyticsSettings Checked(AnalyticsSettings settings) {
  const auto check = settings.Check();
  if (!check) throw std::invalid_argument("AnalyticsSettings: " + *check.ErrorMessage);
  return settings;
}

}  // namespace

// Activities keeps references to _hooks, _place, the session id and _settings, and the listeners
// capture this. The service must therefore stay where it is in memory, and these members must be
// ready before the parts that use them.
AnalyticsService::AnalyticsService(const Parts& parts, AnalyticsSettings settings)
    : _settings(Checked(std::move(settings))),
      _telemetry(parts.Telemetry),
      _client(parts.Client),
      _preferences(parts.Preferences),
      _log(parts.Log),
      _hooks(_settings.TrackNonCritical),
      _sessions(_telemetry, _preferences, _settings),
      _profile(_telemetry, _preferences, parts.Device, _settings),
      _frames(_telemetry, _sessions.Id(), _settings, _log),
      _activities(std::make_shared<Activities>(_telemetry, _hooks, _place, _sessions.Id(),
                                               _settings, _log)) {
  // Has to be done before OnAppStarted gets to NoteInstall.
  if (_settings.WasAlreadyInstalled) _profile.SetInstalled();
  Follow(parts);
}

void AnalyticsService::Follow(const Parts& parts) {
  _on_ready = _client->OnReady([this] {
    // A client that is ready before the start is passed over here; the listener stays and waits
    // for the next time.
    if (!HasStarted()) return;
    OnUserAuthenticated(_client->Session()->Snid);
    // One sign-in is enough: OnUserAuthenticated refuses a second one, which would otherwise be
    // reported as a mistake whenever the client is ready again.
    _on_ready.End();
  });
  _listening += parts.Lifecycle->OnStarted([this] { OnAppStarted(); });
  // The lifecycle counts in seconds and frames are measured in milliseconds: 0.016 becomes 16.
  _listening +=
      parts.Lifecycle->OnUpdated([this](float seconds) { TrackFrameTime(seconds * 1000); });
  _listening += parts.Lifecycle->OnPaused(
      [this](bool is_paused) { is_paused ? OnAppPaused() : OnAppResumed(); });
  _listening += parts.Lifecycle->OnStopped([this] { OnAppShutdown(); });
  _listening += parts.HeartBeat->OnHeartBeat([this] { OnHeartBeat(); });
  if (!_log || !_settings.LogServiceAnalyticsRequired) return;
  // The returned task can be dropped, because the measuring waits for its end by itself.
  _log->OnBegin(_listening, [this](const auto& call) {
    _activities->WrapWithTelemetry(call.MethodName, call.LogTask);
  });
}

// The listeners go first, so that no callback arrives at a disposed service. The activities are
// told as well, because tasks that are still being measured can end later and would report to
// them.
void AnalyticsService::Dispose() {
  _on_ready.End();
  _listening.Clear();
  _activities->Dispose();
  _is_disposed = true;
}

// Asks about disposal alone, not about whether the application has started. OnCrash relies on
// this.
bool AnalyticsService::IsUsable(const char* operation) const {
  return Preconditions::False(
      _is_disposed, "AnalyticsService was already disposed when calling {0}()", operation);
}

// Returns a copy, which is empty after Dispose.
std::string AnalyticsService::SessionId() const {
  const bool is_usable = Preconditions::False(
      _is_disposed, "AnalyticsService was already disposed when getting SessionId");
  return is_usable ? _sessions.Id() : "";
}

bool AnalyticsService::OnAppStarted() {
  if (!IsUsable("OnAppStarted")) return false;
  // Refuses a second start of a running application. After OnAppShutdown the same service can be
  // started again.
  if (!Preconditions::False(HasStarted(), "OnAppStarted() has been called twice.")) return false;
  _telemetry->InitializeAppLoadId("OnAppStarted", true);
  _profile.NoteInstall();
  // The session comes before everything that follows, since activities count as active only while
  // there is a session id.
  if (_sessions.Start()) TellOfVersions();
  _frames.Begin();
  _activities->Begin();
  _load.Begin(LoadType::ColdBoot, _settings.ColdStartLoadTime);
  _hooks.Raise(AppStarted());
  return true;
}

bool AnalyticsService::OnAppPaused() {
  // A repeated pause is turned away here, before it can touch the load time or the session.
  if (!CanRun("OnAppPaused") || _sessions.IsInBackground()) return false;
  _load.Pause();
  _activities->Pause();
  _sessions.Pause();
  _telemetry->RefreshAppLoadId("OnAppPaused", true);
  _hooks.Raise(AppPaused());
  // Comes last, so that what the listeners of AppPaused have logged is sent too. A game in the
  // background may never get another chance.
  _telemetry->SendImmediately();
  return true;
}

bool AnalyticsService::OnAppResumed() {
  // The counterpart of OnAppPaused: without a pause before it, nothing is resumed and no new load
  // begins.
  if (!CanRun("OnAppResumed") || !_sessions.IsInBackground()) return false;
  _load.Begin(LoadType::AfterResume);
  _activities->Resume();
  _sessions.Resume();
  TellOfVisit();
  _telemetry->RefreshAppLoadId("OnAppResumed", true);
  _hooks.Raise(AppResumed());
  return true;
}

bool AnalyticsService::OnAppShutdown() {
  if (!CanRun("OnAppShutdown")) return false;
  // The result is dropped on purpose of the flow: a load that is cut short by the shutdown is not
  // told as a load time.
  _load.End();
  _sessions.Stop();
  _telemetry->RefreshAppLoadId("OnAppShutdown", true);
  _hooks.Raise(AppShutdown());
  return true;
}

bool AnalyticsService::OnHeartBeat() {
  // HasStarted is asked first, so a heartbeat before the start returns false without a complaint.
  if (!HasStarted() || !IsUsable("OnHeartBeat")) return false;
  _sessions.Beat();
  _activities->Beat();
  _hooks.Raise(HeartBeat());
  return true;
}

bool AnalyticsService::OnUserAuthenticated(Core::Util::Snid network) {
  if (!CanRun("OnUserAuthenticated") ||
      !Preconditions::NullStruct(_network, "OnUserAuthenticated() has been called twice.")) {
    return false;
  }
  // Set before TellOfVisit, which names the network as its channel. Nothing here resets it, so it
  // also holds for sessions that are renewed or started later.
  _network = network;
  _profile.TellOfInstall(network);
  TellOfVisit();
  _profile.TellOfPlayer(_sessions.Id());
  _preferences->Save();  // a game that is killed now doesn't tell it all again
  _hooks.Raise(UserAuthenticated{network});
  return true;
}

bool AnalyticsService::OnRenewSession(bool is_offline) {
  if (!CanRun("OnRenewSession") ||
      !Preconditions::NotNullStruct(
          _network,
          "OnRenewSession() has been called without calling OnUserAuthenticated() first.")) {
    return false;
  }
  _sessions.Renew(is_offline);
  _telemetry->RefreshAppLoadId("OnRenewSession", true);
  _hooks.Raise(SessionRenewed{is_offline});
  return true;
}

bool AnalyticsService::SetOfflineStatus(bool is_offline) {
  if (!CanRun("SetOfflineStatus")) return false;
  _sessions.SetOffline(is_offline);
  return true;
}

bool AnalyticsService::OnCrash(const std::string& info, std::string version) {
  // CanRun would be too strict: a crash before the start is told as well, just without storing a
  // session.
  if (!IsUsable("OnCrash")) return false;
  if (version.empty()) version = _settings.AppVersion;
  const std::string text = info.empty() ? "None" : info;
  const Engine::Seconds length = _sessions.Length();
  if (_log) {
    _log->LogCrash(text, length, {_place.ToString(), _sessions.Id(), version});
  } else {
    // The value is the length of the session in whole seconds; the cast cuts off the fraction, so
    // 12.9 becomes 12.
    _telemetry->LogCount("crash", static_cast<std::int64_t>(length.count()),
                         {.Kingdom = "error", .Genus = version}, text);
  }
  if (HasStarted()) {
    // The process may not live long enough to save the session later.
    _sessions.Store();
    _telemetry->RefreshAppLoadId("OnCrash", true);
  }
  _hooks.Raise(Crash{text});
  return true;
}

bool AnalyticsService::OnStartInteractive(const std::string& user_data) {
  // End gives nothing when no load is running, so a second call without OnStopInteractive or a
  // resume in between returns false. When CanRun refuses, the load is left running.
  const auto load = CanRun("OnStartInteractive") ? _load.End() : std::nullopt;
  if (!load) return false;  // players play already
  // Comes before Tell, which sends the place or its user data along with the load time.
  _place.UserData = user_data;
  Tell(*load);
  _is_interactive = true;
  // Unlike _is_interactive, this stays true after OnStopInteractive. It marks visits as active, so
  // it has to be set before TellOfVisit.
  _has_been_interactive = true;
  _sessions.SetActive();
  TellOfVisit();
  _telemetry->RefreshAppLoadId("OnStartInteractive", true);
  _hooks.Raise(InteractiveStarted{user_data});
  return true;
}

void AnalyticsService::Tell(const LoadTime::Load& load) const {
  // Indexed by the value of the load type, so the order must match that of LoadType, and a new
  // type needs a text here.
  constexpr std::array Types{"cold_boot", "after_resume", "phase_transition"};
  const char* type = Types[static_cast<std::size_t>(load.Type)];
  if (_log) return _log->LogLoadTime(type, load.Duration, {_place.ToString(), _sessions.Id()});
  // llrint rounds to the nearest whole second: a load of 2.6 s is sent as 3.
  _telemetry->LogCount("performance", std::llrint(load.Duration.count()),
                       {.Kingdom = "load_time",
                        .Phylum = "load_screen",
                        .Class = "total_time",
                        .Family = type,
                        .Genus = _settings.AppVersion},
                       _place.UserData);
}

bool AnalyticsService::OnStopInteractive() {
  if (!CanRun("OnStopInteractive") ||
      !Preconditions::True(_is_interactive,
                           "OnStopInteractive() has been called, but OnStartInteractive() was not "
                           "called.")) {
    return false;
  }
  _is_interactive = false;
  // The time until the next OnStartInteractive counts as a load again.
  _load.Begin(LoadType::AfterStopInteractive);
  _telemetry->RefreshAppLoadId("OnStopInteractive", true);
  _hooks.Raise(InteractiveStopped());
  return true;
}

bool AnalyticsService::TrackFrameTime(double milliseconds) {
  if (!CanRun("DoTrackFrameTime") ||
      !Preconditions::False(milliseconds < 0, "Passed frame time is negative.") ||
      !IsTime(milliseconds)) {
    return false;
  }
  // With nothing to store, the frame counts as handled, and the listeners don't hear of it either.
  if (_settings.MaxFrameTimeStored == 0) return true;
  // Holds a reference to _place, so listeners must copy the place if they need it after the call.
  const FrameTime frame{_place, milliseconds};
  // The listeners that are asked decide only about storing the frame; the hook is raised either
  // way.
  if (_hooks.IsTold(frame)) _frames.Add(_place, milliseconds);
  _hooks.Raise(frame);
  return true;
}

LogResult AnalyticsService::LogEvent(TrackEvent event) {
  // Both conditions are checked before the decision, and the event is moved on only when they
  // hold. No started session is needed.
  MultiPreconditions checks;
  checks.False(_is_disposed, "AnalyticsService was already disposed when calling LogEvent");
  checks.True(event.IsValid(), "trackEvent.IsValid");
  if (checks.IsSuccessful()) return _telemetry->Log(std::move(event));
  return Core::Util::Fail(Qdk::Services::Track::TrackEventDroppedCause::PreconditionFailed,
                          "Precondition Failed.");
}

Telemetry AnalyticsService::NowTelling() const {
  // Fetched once, so that the test for a session and its Qid belong to the same one. Without a
  // session the Qid is left empty.
  const auto session = _client->Session();
  return {*_telemetry, _sessions.Id(), session ? std::optional(session->Qid) : std::nullopt};
}

void AnalyticsService::TellOfVersions() {
  const std::string key = _settings.Key("package_tracking_app_version");
  // Any difference counts, so going back to an older version tells of the packages again.
  if (_preferences->GetString(key) == _settings.AppVersion) return;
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
                                       .PackageVersion = _settings.EngineVersion,
                                       .SdkType = QTrackPackageVersion::ESdkType::Sdk3p});
  // Written after the events: a game killed in between tells of its versions twice rather than not
  // at all.
  _preferences->SetString(key, _settings.AppVersion);
  _preferences->Save();
}

// Sign-in, resume and interactive start share this one limit, so a visit told for one of them can
// silence the next.
void AnalyticsService::TellOfVisit() {
  const Engine::UtcTime now = Engine::Clock::Current().UtcNow();
  const Engine::Seconds period = _settings.BetweenVisitLogTimeSpan;
  // With a period of 30 minutes and a last visit at 12:00, 12:20 is too early and 12:30 is told.
  // The absolute value matters when the device clock is set back: 11:00 is an hour away and is
  // told, where a plain difference would stay silent until 12:30.
  if (_last_visit && std::chrono::abs(now - *_last_visit) < period) return;
  _last_visit = now;
  _telemetry->Log(VisitCall{.IsActive = _has_been_interactive,
                            .Channel = _network ? _network->ToString() : ""});
}

}  // namespace Qorvel::Metrics::Analytics
