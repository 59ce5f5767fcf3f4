#include "engine/runtime/random.h"

#include <random>

#include "engine/runtime/frame_loop.h"

namespace Engine {

Random& Random::Current() {
  static Random seeded_by_the_system{SystemSeed()};
  Random* random = current<Random>;
  return random ? *random : seeded_by_the_system;
}

Random& Random::ForLooks() {
  FrameLoop* loop = current<FrameLoop>;
  return loop ? loop->RandomForLooks() : Current();
}

std::uint64_t Random::SystemSeed() {
  std::random_device device;  // 32 bits at a time: too few for ids that have to differ everywhere
  return std::uint64_t{device()} << 32 | device();
}

int Random::Range(int from, int to) {
  if (to <= from) return from;
  const auto count = static_cast<std::uint64_t>(static_cast<std::int64_t>(to) - from);
  // The high half of a 32 × 32 bit product is uniform enough and needs no division.
  return static_cast<int>(from + static_cast<std::int64_t>(((Next() >> 32) * count) >> 32));
}

double Random::Unit() {
  return static_cast<double>(Next() >> 11) * 0x1.0p-53;
}

// splitmix64
std::uint64_t Random::Next() {
  std::uint64_t mixed = _state += 0x9E3779B97F4A7C15u;
  mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9u;
  mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBu;
  return mixed ^ (mixed >> 31);
}

}  // namespace Engine
