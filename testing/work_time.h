#pragma once

#include <chrono>
#include <ctime>

#include "engine/runtime/clock.h"

namespace Testing {

/// How long this thread has worked, whatever else the machine does.
inline Engine::Seconds WorkTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

}  // namespace Testing
