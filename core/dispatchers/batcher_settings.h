#pragma once

#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {

/// Every limit has to be at least 1, the interval and the retries at least 0.
struct BatcherSettings {
  int MaxQueuedJobs = 64000;
  int MaxConcurrentBatches = 16;
  int MaxBatchSize = 2000;
  Engine::Seconds IntervalTimeSpan{5};
  int MaxRetries = 3;
  /// The interval begins with the first job of a batch, not with the batch before.
  bool ResetTimerOnNewBatch = false;

  bool operator==(const BatcherSettings&) const = default;

  /// A copy in which values that make no sense are replaced by those of `fallback`. Each of them is
  /// a failed check.
  BatcherSettings Checked(const BatcherSettings& fallback) const;
};

}  // namespace Qorvel::Core::Util
