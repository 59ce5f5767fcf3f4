#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/files/preferences.h"
#include "services/service_client.h"
#include "telemetry/events/track_event.h"
#include "telemetry/track_hooks.h"
#include "telemetry/track_settings.h"

namespace Qorvel::Qdk::Services::Track {

/// The ids that tie events together: one for the launch, and one for the time since the game was
/// last paused, resumed or the like. For the main thread, but for `Current`.
class AppLoadIds {
 public:
  /// Returns whether the event is taken.
  using Log = std::function<bool(TrackEvent)>;

  static constexpr auto ColdIdKey = "Qorvel_QDK_Services_Track_cold_app_load_id";
  static constexpr auto ColdStartsKey = "Qorvel_QDK_Services_Track_cold_app_load_id_counter";
  /// Stored until telemetry has taken the event of the last `Refresh`.
  static constexpr auto WarmIdKey = "Qorvel_QDK_Services_Track_warm_app_load_id";
  static constexpr auto AppVersionKey = "Qorvel_QDK_Services_Track_app_version";
  static constexpr auto InstallTimeKey =
      "Qorvel_QDK_Services_Track_install_app_load_timestamp_seconds";

  AppLoadIds(std::shared_ptr<Core::Util::Preferences> preferences,
             std::shared_ptr<Common::ServiceClient> client,
             std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
             std::shared_ptr<TrackHooks> hooks, const TrackSettings& settings);

  /// None before the first `Initialize`.
  std::optional<std::int64_t> Cold() const { return _cold; }
  /// None before the first `Initialize`, either. For any thread.
  std::optional<std::int64_t> Current() const;

  /// Only the first call does anything: it describes the game and the device. `action` is the
  /// reason for the call, and `is_analytics_triggered` says whether analytics has made it.
  std::int64_t Initialize(const std::string& action, bool is_analytics_triggered, const Log& log);
  std::int64_t Refresh(const std::string& action, bool is_analytics_triggered, const Log& log);

  static std::int64_t Generate(bool is_for_server);

 private:
  static constexpr std::int64_t None = 0;

  /// Returns the form of the id that the services use.
  std::int64_t SetCurrent(std::int64_t id);

  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<TrackHooks> _hooks;
  const std::string _app_version;
  const bool _is_server;

  std::optional<std::int64_t> _cold;
  std::atomic<std::int64_t> _current = None;
  std::int64_t _refreshes = 0;
};

}  // namespace Qorvel::Qdk::Services::Track
