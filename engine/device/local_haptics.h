#pragma once

#include <functional>
#include <utility>

#include "engine/device/haptics.h"
#include "engine/runtime/listeners.h"

namespace Engine {

/// A device that can't tremble, and tells when it should have.
class LocalHaptics final : public Haptics {
 public:
  Handle OnPlayed(std::function<void(const Haptic&)> listener) {
    return _played.Add(std::move(listener));
  }

  void Play(const Haptic& haptic) override { _played.Call(haptic); }

 private:
  Listeners<const Haptic&> _played;
};

}  // namespace Engine
