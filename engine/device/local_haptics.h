#pragma once

#include <vector>

#include "engine/device/haptics.h"

namespace Engine {

/// A device that can't tremble, and keeps what it was asked for.
class LocalHaptics final : public Haptics {
 public:
  struct Record {
    Seconds time;
    Haptic haptic;
  };

  const std::vector<Record>& Played() const { return _played; }

  void Play(const Haptic& haptic) override { _played.push_back({Clock::Current().Time(), haptic}); }

 private:
  std::vector<Record> _played;
};

}  // namespace Engine
