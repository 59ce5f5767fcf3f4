#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>

#include "engine/runtime/clock.h"

namespace Glintara::Data {

/// Limits a number of coins, trophies and the like from the server, so that sums never overflow.
constexpr std::int64_t Amount(std::int64_t amount) {
  return std::clamp<std::int64_t>(amount, 0, 1'000'000'000'000'000);
}

/// Limits a number of seconds that comes from the server, so that it can be added to any date.
inline Engine::Seconds RemainingTime(std::int64_t seconds) {
  constexpr std::int64_t HundredYears = 100LL * 365 * 24 * 60 * 60;
  return Engine::Seconds(std::clamp<std::int64_t>(seconds, 0, HundredYears));
}

inline Engine::UtcTime TimeFromNow(Engine::Seconds time) {
  return Engine::Clock::Current().UtcNow() + std::chrono::round<std::chrono::microseconds>(time);
}

}  // namespace Glintara::Data
