#pragma once

#include "engine/device/tracking_consent.h"

namespace Engine {

/// A system that grants consent without asking.
class LocalTrackingConsent final : public TrackingConsent {
 public:
  Task<bool> Request() override {
    ++_requests;
    return Task<bool>::Done(true);
  }

  int Requests() const { return _requests; }

 private:
  int _requests = 0;
};

}  // namespace Engine
