#include "core/dispatchers/batcher_settings.h"

#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

using ErrorHandling::Preconditions;

BatcherSettings BatcherSettings::Checked(const BatcherSettings& fallback) const {
  BatcherSettings checked = *this;
  const auto require = [&](bool makes_sense, const char* what, auto member) {
    if (!Preconditions::True(makes_sense, what)) checked.*member = fallback.*member;
  };
  require(MaxQueuedJobs > 0, "value > 0", &BatcherSettings::MaxQueuedJobs);
  require(MaxConcurrentBatches > 0, "value > 0", &BatcherSettings::MaxConcurrentBatches);
  require(MaxBatchSize > 0, "value > 0", &BatcherSettings::MaxBatchSize);
  require(IntervalTimeSpan >= Engine::Seconds{0}, "value >= TimeSpan.Zero",
          &BatcherSettings::IntervalTimeSpan);
  require(MaxRetries >= 0, "value >= 0", &BatcherSettings::MaxRetries);
  return checked;
}

}  // namespace Qorvel::Core::Util
