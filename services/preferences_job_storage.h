#pragma once

#include <map>
#include <memory>
#include <string>

#include "core/files/preferences.h"
#include "services/job_storage.h"

namespace Qorvel::Qdk::Services::Common {

/// Keeps jobs among the preferences, for devices without files: a few, each batch in a value of its
/// own. For the main thread.
class PreferencesJobStorage final : public JobStorage {
 public:
  /// All keys begin with `prefix`.
  PreferencesJobStorage(std::shared_ptr<Core::Util::Preferences> preferences, std::string prefix);

  std::vector<StoredJob> Load() override;
  /// The oldest job of the batch makes room when there are too many.
  int Store(std::string job) override;
  void BeginBatch() override;
  void Remove(const std::vector<int>& places) override;

 private:
  static constexpr std::size_t MostJobsPerBatch = 100;

  /// Writes the jobs of the batch to the preferences.
  void Keep(int batch);
  std::string KeyOf(int batch) const;

  const std::shared_ptr<Core::Util::Preferences> _preferences;
  const std::string _prefix;
  const std::string _last_batch_key;
  const int _first;
  int _current;
  int _next_place = 0;
  std::map<int, std::vector<StoredJob>> _batches;
};

}  // namespace Qorvel::Qdk::Services::Common
