#pragma once

#include <deque>
#include <mutex>

#include "engine/runtime/clock.h"

namespace Qorvel::Qdk::Services::Track {

/// Lets only so many things pass within a stretch of real time. For any thread.
class FloodWindow {
 public:
  /// How many of the `count` things may pass now. There is no limit when `most` or `time` is 0.
  int Admit(int count, int most, Engine::Seconds time);

 private:
  struct Admitted {
    Engine::Seconds time;
    int count;
  };

  std::mutex _mutex;  // for both
  std::deque<Admitted> _admitted;
  int _sum = 0;
};

}  // namespace Qorvel::Qdk::Services::Track
