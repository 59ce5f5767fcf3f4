#pragma once

#include <memory>
#include <string>
#include <utility>

#include "analytics/analytics_settings.h"
#include "core/device/device_info_base.h"
#include "core/files/preferences.h"
#include "core/values/snid.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::Analytics {

/// Tells telemetry who plays on which device. What hardly ever changes is told once, or now and
/// then.
class PlayerProfile {
 public:
  PlayerProfile(std::shared_ptr<Qdk::Services::Track::BatchedTrackService> telemetry,
                std::shared_ptr<Core::Util::Preferences> preferences,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device,
                const AnalyticsSettings& settings)
      : _telemetry(std::move(telemetry)),
        _preferences(std::move(preferences)),
        _device(std::move(device)),
        _settings(settings) {}

  /// The game was there before analytics was: telemetry isn't told of its installation.
  void SetInstalled();
  /// The game has started, maybe for the first time ever.
  void NoteInstall();
  /// The player has signed in with this network.
  void TellOfInstall(Core::Util::Snid network);
  void TellOfPlayer(const std::string& session_id);

 private:
  template <class Call>
  void TellEvery(Engine::Seconds period, const char* name, const Call& call);
  void TellOfIds() const;

  const std::shared_ptr<Qdk::Services::Track::BatchedTrackService> _telemetry;
  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device;
  const AnalyticsSettings& _settings;
};

}  // namespace Qorvel::Metrics::Analytics
