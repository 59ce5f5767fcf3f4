#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "core/dispatchers/application_lifecycle.h"
#include "core/files/preferences.h"
#include "telemetry/batched_track_service.h"
#include "telemetry/events/facade_events.h"

namespace Qorvel::Metrics::QTrack {

using Qdk::Services::Track::BatchedTrackService;

/// Follows the application's life, and tells telemetry of the player's installs and visits. It
/// takes events only while the application runs, which the application has to say:
/// see `ApplicationLifecycle::Start`. For the main thread.
class QTrackPackage {
 public:
  QTrackPackage(std::shared_ptr<BatchedTrackService> service,
                std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                std::shared_ptr<Core::Util::Preferences> preferences,
                Core::Util::ApplicationLifecycle& lifecycle);

  /// From now on, no event is taken.
  void Dispose();

  // These return false when the event isn't taken.
  template <std::derived_from<QTrackEvent> T>
  bool LogEvent(const T& event) const {
    return _has_started && _service->Log(event);
  }
  /// The data about the player need a source. Its app is always set to this one.
  bool LogEvent(QTrackPlayerDemographicsData player) const;

  /// The player has chosen another language: see `QTrackGameLocaleEvent`.
  bool OnAppLocaleUpdate(std::string type, std::string locale) const {
    return LogEvent(
        QTrackGameLocaleEvent{.Locale = std::move(locale), .LocaleType = std::move(type)});
  }

  /// A key for something that a game keeps among the preferences about its telemetry.
  std::string GetPrefsKey(std::string_view sub_key) const;
  /// Seconds since 1970. The earliest date stands for none, and is 0.
  static std::int64_t DateTimeToTimestampUtc(Engine::UtcTime date);

  // The player begins to play, and stops.
  void OnStartInteractive();
  void OnStopInteractive();
  void OnCrash() { RefreshAppLoadId("QTrackCore.OnCrash"); }

 private:
  void OnStarted();
  void OnPaused(bool paused);
  void OnStopped();
  void OnUserAuthenticated();

  void RefreshAppLoadId(const char* action) const;
  void LogVisit() const;

  const std::shared_ptr<BatchedTrackService> _service;
  const std::shared_ptr<Qdk::Services::Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  bool _has_started = false;
  bool _is_interactive = false;
  Engine::Handle _on_ready;  // of the first sign-in
  Engine::Lifetime _listening;
};

}  // namespace Qorvel::Metrics::QTrack
