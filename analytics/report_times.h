#pragma once

#include "engine/runtime/clock.h"

namespace Qorvel::Metrics::Analytics {

/// Says when to report: each time after twice as long, so that even a long launch has few reports.
class ReportTimes {
 public:
  /// `first` is what the first report waits for.
  bool HasCome(Engine::Seconds first) {
    const Engine::Seconds now = Engine::Clock::Current().RealTime();
    if (now < _last + first * _patience) return false;
    _patience *= 2;
    _last = now;
    return true;
  }

 private:
  Engine::Seconds _last = Engine::Clock::Current().RealTime();
  double _patience = 1;
};

}  // namespace Qorvel::Metrics::Analytics
