#pragma once

#include <memory>
#include <optional>
#include <utility>

#include "core/device/version.h"
#include "engine/device/tracking_consent.h"
#include "engine/runtime/current.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Att {

/// Asks for the player's consent to tracking before the first login.
class AppTrackingTransparencySystem {
 public:
  static AppTrackingTransparencySystem& Current() {
    return *Engine::current<AppTrackingTransparencySystem>;
  }

  /// Which question a system has can depend on its version.
  explicit AppTrackingTransparencySystem(
      std::shared_ptr<Engine::TrackingConsent> service,
      std::optional<Qorvel::Core::Version> system_version = std::nullopt)
      : _service(std::move(service)), _system_version(system_version) {}

  const std::optional<Qorvel::Core::Version>& OsVersion() const { return _system_version; }

  /// Reports what the player does with the system's own question.
  Engine::TrackingConsent& Service() const { return *_service; }

  Engine::Task<bool> CheckAutorization() const {
    Systems::Logging::QtrLogger::Debug("[DefaultAttService]::CheckAuthorization");
    return _service->Request();
  }

 private:
  const std::shared_ptr<Engine::TrackingConsent> _service;
  const std::optional<Qorvel::Core::Version> _system_version;
  Engine::MakeCurrent<AppTrackingTransparencySystem> _current{*this};
};

}  // namespace Qtr::Att
