/*
 * Sends tones through the limiter and compares what comes out with tones made directly.
 */
#include "engine/sound/limiter.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace Engine {
namespace {

constexpr int Rate = 44100;

/// A tone of 440 Hz on both sides.
std::vector<float> Tone(float level, double seconds) {
  // Two samples for each moment: 0.5 s are 22050 moments and 44100 samples. `i / 2` below gives
  // both sides the same value.
  std::vector<float> samples(static_cast<std::size_t>(seconds * Rate) * 2);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    samples[i] =
        level * static_cast<float>(std::sin(2 * M_PI * 440 * static_cast<double>(i / 2) / Rate));
  }
  return samples;
}

float Loudest(std::span<const float> samples) {
  float loudest = 0;
  for (const float sample : samples) loudest = std::max(loudest, std::abs(sample));
  return loudest;
}

TEST(Limiter, LeavesAloneWhatTheDeviceCanPlay) {
  Limiter limiter;
  // Below the threshold of 0.6 the gain stays exactly 1, so even the floats must be equal.
  auto tone = Tone(0.5f, 0.1);
  limiter.Process(tone);
  EXPECT_EQ(tone, Tone(0.5f, 0.1));
}

TEST(Limiter, KeepsTheShapeOfWhatIsTooLoudAndGoesBackToFullVolume) {
  Limiter limiter;
  // A peak of 4 is pressed to about 0.89, a gain of about 0.22.
  auto loud = Tone(4, 0.5);
  limiter.Process(loud);
  EXPECT_LE(Loudest(loud), 0.9);

  // Once it has found the level, it is the same tone, only quieter: nothing is cut off.
  const auto settled = std::span(loud).last(Rate / 5);
  const float level = Loudest(settled);
  const auto quieter = Tone(level, 0.5);
  const auto expected = std::span(quieter).last(Rate / 5);
  for (std::size_t i = 0; i < settled.size(); ++i) ASSERT_NEAR(settled[i], expected[i], 0.03) << i;

  // Half of the way back takes 0.2 s, so 2 s halve the missing gain ten times: less than a
  // thousandth is left.
  auto quiet = Tone(0.1f, 2);
  limiter.Process(quiet);
  EXPECT_NEAR(Loudest(std::span(quiet).last(1000)), 0.1, 0.001);
}

}  // namespace
}  // namespace Engine
