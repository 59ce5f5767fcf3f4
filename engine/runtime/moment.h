#pragma once

#include <algorithm>

#include "engine/runtime/clock.h"

namespace Engine {

/// When something happened: now, unless it is given. Two clocks tell how long ago that was, as real
/// time may stand still while a device sleeps, and players can set its date back.
struct Moment {
  Seconds real_time = Clock::Current().RealTime();
  UtcTime date = Clock::Current().UtcNow();

  Seconds Ago() const {
    const Moment now;
    return std::max<Seconds>(now.real_time - real_time, now.date - date);
  }
};

}  // namespace Engine
