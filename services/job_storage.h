#pragma once

#include <string>
#include <vector>

namespace Qorvel::Qdk::Services::Common {

/// Keeps jobs that wait to be sent, so that they outlive the program. A job is one line of text,
/// and ends with a comma and its kind: `{"message":"m"},error`.
class JobStorage {
 public:
  /// The place of a job that isn't kept.
  static constexpr int Nowhere = -1;

  struct StoredJob {
    std::string Text;
    int Place;  // no two jobs share one
  };

  virtual ~JobStorage() = default;

  /// What earlier launches have left, the oldest first. It stays stored. For a worker, once.
  virtual std::vector<StoredJob> Load() = 0;

  /// When this returns, the job outlives the program, however that ends. Gives the place of the
  /// job, `Nowhere` when there is no room for it.
  virtual int Store(std::string job) = 0;
  /// Some of the stored jobs are being sent. New ones are kept apart from them.
  virtual void BeginBatch() = 0;
  /// These jobs are no longer needed, and don't come back. Those that were sent together cost least
  /// when they are removed together. `Nowhere` may be among the places.
  virtual void Remove(const std::vector<int>& places) = 0;
};

}  // namespace Qorvel::Qdk::Services::Common
