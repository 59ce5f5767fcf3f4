#include "core/dispatchers/batcher_settings.h"

namespace Qorvel::Core::Util {

BatcherSettings BatcherSettings::Checked(const BatcherSettings& fallback) const {
  BatcherSettings checked = *this;
  if (MaxQueuedJobs < 1) checked.MaxQueuedJobs = fallback.MaxQueuedJobs;
  if (MaxConcurrentBatches < 1) checked.MaxConcurrentBatches = fallback.MaxConcurrentBatches;
  if (MaxBatchSize < 1) checked.MaxBatchSize = fallback.MaxBatchSize;
  if (IntervalTimeSpan < Engine::Seconds{0}) checked.IntervalTimeSpan = fallback.IntervalTimeSpan;
  if (MaxRetries < 0) checked.MaxRetries = fallback.MaxRetries;
  return checked;
}

}  // namespace Qorvel::Core::Util
