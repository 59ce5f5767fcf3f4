#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>

#include "engine/runtime/clock.h"

namespace Glintara::Data {

/// What the player has of something, as the server says. Numbers that nobody can have are left out,
/// so that sums never overflow.
constexpr std::int64_t Amount(std::int64_t amount) {
  return std::clamp<std::int64_t>(amount, 0, 1'000'000'000'000'000);
}

/// So many seconds are left of something, says the server. What makes no sense becomes a time that
/// can be added to any date.
inline Engine::Seconds RemainingTime(std::int64_t seconds) {
  constexpr std::int64_t HundredYears = 100LL * 365 * 24 * 60 * 60;
  return Engine::Seconds(std::clamp<std::int64_t>(seconds, 0, HundredYears));
}

inline Engine::UtcTime TimeFromNow(Engine::Seconds time) {
  return Engine::Clock::Current().UtcNow() + std::chrono::round<std::chrono::microseconds>(time);
}

}  // namespace Glintara::Data
