#include "engine/sound/limiter.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

/// What is louder than this is pressed into the room above it.
constexpr float Threshold = 0.6f;
/// No sample is louder: -1 dB. What a device makes of the samples can rise a little above them.
constexpr float Ceiling = 0.89f;
/// The part of the way back to full volume that one sample covers: half of the way takes 0.2 s.
constexpr float Recovery = 0.00008f;

float GainFor(float peak) {
  if (peak <= Threshold) return 1;
  constexpr float Room = Ceiling - Threshold;
  return (Threshold + Room * std::tanh((peak - Threshold) / Room)) / peak;
}

}  // namespace

void Limiter::Process(std::span<float> samples) {
  for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
    float& left = samples[i];
    float& right = samples[i + 1];
    const float needed = GainFor(std::max(std::abs(left), std::abs(right)));
    _gain = std::min(needed, _gain + (1 - _gain) * Recovery);
    left *= _gain;
    right *= _gain;
  }
}

}  // namespace Engine
