#pragma once

#include <memory>
#include <utility>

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

  explicit AppTrackingTransparencySystem(std::shared_ptr<Engine::TrackingConsent> service)
      : _service(std::move(service)) {}

  /// Reports what the player does with the system's own question.
  Engine::TrackingConsent& Service() const { return *_service; }

  Engine::Task<bool> CheckAutorization() const {
    Systems::Logging::QtrLogger::Debug("[DefaultAttService]::CheckAuthorization");
    return _service->Request();
  }

 private:
  const std::shared_ptr<Engine::TrackingConsent> _service;
  Engine::MakeCurrent<AppTrackingTransparencySystem> _current{*this};
};

}  // namespace Qtr::Att
