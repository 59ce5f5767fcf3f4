#pragma once

#include <cstdint>

#include "engine/runtime/clock.h"

/// The core library's view of the program's clock, and Unix timestamps.
namespace Qorvel::Core::Util::TimeUtil {

constexpr Engine::UtcTime Epoch{};
constexpr Engine::UtcTime EarliestDate = std::chrono::sys_days{std::chrono::January / 1 / 1};
constexpr Engine::UtcTime LatestDate =
    Engine::UtcTime{std::chrono::sys_days{std::chrono::January / 1 / 10000}} -
    Engine::UtcTime::duration{1};

Engine::UtcTime CurrentDateTime();
/// Seconds since the first call.
float CurrentTime();

std::int64_t CurrentTimestamp();
double CurrentTimestampDouble();

/// Whole seconds since the epoch, rounded towards 0.
std::int64_t DateTimeToTimestamp(Engine::UtcTime date);
double DateTimeToTimestampDouble(Engine::UtcTime date);
double DateTimeToMillisecondsTimestamp(Engine::UtcTime date);

/// A time before the earliest or after the latest date becomes that date.
Engine::UtcTime TimestampToDateTime(double seconds);
Engine::UtcTime MillisecondsTimestampToDateTime(double milliseconds);

}  // namespace Qorvel::Core::Util::TimeUtil
