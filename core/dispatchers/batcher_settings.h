#pragma once

#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {

/// Every limit is at least 1; neither the interval nor the retries are negative.
struct BatcherSettings {
  int MaxQueuedJobs = 64000;
  int MaxConcurrentBatches = 16;
  int MaxBatchSize = 2000;
  Engine::Seconds IntervalTimeSpan{5};
  int MaxRetries = 3;
  /// Counts the interval from the first job of a batch instead of from the batch before.
  bool ResetTimerOnNewBatch = false;

  /// The same, with what makes no sense taken from `fallback`.
  BatcherSettings Checked(const BatcherSettings& fallback) const;
};

}  // namespace Qorvel::Core::Util
