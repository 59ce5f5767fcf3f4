#pragma once

#include <variant>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"

namespace Engine {

/// Patterns that every system has ready, the strongest last.
enum class HapticPreset { Selection, RigidImpact, HeavyImpact };

/// An even trembling; strength and pitch go from 0 to 1.
struct HapticPulse {
  float amplitude;
  float frequency;
  Seconds duration;

  friend bool operator==(const HapticPulse&, const HapticPulse&) = default;
};

using Haptic = std::variant<HapticPreset, HapticPulse>;

/// Lets the device tremble in the player's hand. While it lives it is the current one. For the main
/// thread.
class Haptics {
 public:
  static Haptics& Current() { return *current<Haptics>; }

  virtual ~Haptics() = default;

  virtual void Play(const Haptic& haptic) = 0;

 private:
  MakeCurrent<Haptics> _current{*this};
};

}  // namespace Engine
