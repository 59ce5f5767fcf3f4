#pragma once

#include <algorithm>

#include "engine/runtime/clock.h"

namespace Qorvel::Metrics::Analytics {

/// Says when to report: each time after a longer wait, so that even a long launch has few reports.
class ReportTimes {
 public:
  /// Each wait is so many times as long as the one before.
  explicit ReportTimes(double multiplier) : _multiplier(multiplier) {}

  /// The wait for the first report begins now.
  void Begin() {
    _last = Engine::Clock::Current().RealTime();
    _patience = 1;
  }
  /// `first` is what the first report waits for. There is never more than one in a second: a report
  /// to the remote log is measured itself, and would bring about the next one.
  bool HasCome(Engine::Seconds first) {
    const Engine::Seconds now = Engine::Clock::Current().RealTime();
    if (now < _last + std::max(first * _patience, Engine::Seconds{1})) return false;
    _patience *= _multiplier;
    _last = now;
    return true;
  }

 private:
  const double _multiplier;
  Engine::Seconds _last = Engine::Clock::Current().RealTime();
  double _patience = 1;
};

}  // namespace Qorvel::Metrics::Analytics
