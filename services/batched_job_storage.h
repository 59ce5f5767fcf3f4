#pragma once

#include <functional>
#include <optional>

#include "engine/runtime/lifetime.h"

namespace Qorvel::Qdk::Services::Common {

/// Keeps jobs that wait to be sent, so that they outlive the program.
template <class TJob>
class IBatchedJobStorage {
 public:
  virtual ~IBatchedJobStorage() = default;

  /// Hands over the jobs of earlier launches, and accepts new ones from then on.
  virtual void Init() = 0;
  virtual Engine::Handle OnJobLoaded(std::function<void(const TJob&)> listener) = 0;
  /// The listener hears of jobs that didn't fit, or of none when nothing fits any more.
  virtual Engine::Handle OnInsufficientJobStorage(
      std::function<void(const std::optional<TJob>&)> listener) = 0;

  virtual void Store(const TJob& job) = 0;
  /// The jobs stored until now are being sent. Returns the number of this batch.
  virtual int BeginBatch() = 0;
  /// Deletes the jobs of the batch.
  virtual void EndBatch(int batch) = 0;
};

}  // namespace Qorvel::Qdk::Services::Common
