#pragma once

#include <chrono>
#include <ctime>

#include "engine/runtime/clock.h"

namespace Testing {

/// How long this thread (or another) has worked, whatever else the machine does.
inline Engine::Seconds WorkTime(clockid_t thread = CLOCK_THREAD_CPUTIME_ID) {
  timespec time{};
  clock_gettime(thread, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

}  // namespace Testing
