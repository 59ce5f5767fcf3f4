#pragma once

#include "engine/device/haptics.h"

namespace Engine {

/// A device that can't tremble, and counts how often it should have.
class LocalHaptics final : public Haptics {
 public:
  int Count() const { return _count; }

  void Play(const Haptic&) override { ++_count; }

 private:
  int _count = 0;
};

}  // namespace Engine
