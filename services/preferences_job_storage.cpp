#include "services/preferences_job_storage.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Qdk::Services::Common {

PreferencesJobStorage::PreferencesJobStorage(std::shared_ptr<Core::Util::Preferences> preferences,
                                             std::string prefix)
    : _preferences(std::move(preferences)),
      _prefix(std::move(prefix)),
      _last_batch_key(_prefix + "MaxBatchId"),
      _first(_preferences->GetInt(_last_batch_key, -1) + 1),
      _current(_first) {}

std::vector<JobStorage::StoredJob> PreferencesJobStorage::Load() {
  std::vector<StoredJob> jobs;
  for (int batch = 0; batch < _first; ++batch) {
    const std::string lines = _preferences->GetString(KeyOf(batch));
    for (std::string_view left = lines; !left.empty();) {
      const std::string_view job = Engine::TakeUntil(left, "\n");
      if (job.find(',') == std::string_view::npos) continue;
      jobs.push_back({std::string(job), _next_place++});
      _batches[batch].push_back(jobs.back());
    }
  }
  return jobs;
}

int PreferencesJobStorage::Store(std::string job) {
  std::vector<StoredJob>& jobs = _batches[_current];
  if (jobs.size() == MostJobsPerBatch) jobs.erase(jobs.begin());
  jobs.push_back({std::move(job), _next_place});
  Keep(_current);
  _preferences->SetInt(_last_batch_key, _current);
  _preferences->SaveNow();
  return _next_place++;
}

void PreferencesJobStorage::BeginBatch() {
  if (_batches.contains(_current)) ++_current;
}

void PreferencesJobStorage::Remove(const std::vector<int>& places) {
  const auto is_done = [&](const StoredJob& job) {
    return std::ranges::find(places, job.Place) != places.end();
  };
  for (auto batch = _batches.begin(); batch != _batches.end();) {
    auto& [number, jobs] = *batch;
    if (std::erase_if(jobs, is_done) > 0) Keep(number);
    batch = jobs.empty() ? _batches.erase(batch) : std::next(batch);
  }
  if (_batches.empty()) _preferences->DeleteKey(_last_batch_key);
  _preferences->Save();
}

void PreferencesJobStorage::Keep(int batch) {
  std::string lines = Engine::Joined(_batches[batch], "\n", &StoredJob::Text);
  if (lines.empty()) {
    _preferences->DeleteKey(KeyOf(batch));
  } else {
    _preferences->SetString(KeyOf(batch), std::move(lines));
  }
}

std::string PreferencesJobStorage::KeyOf(int batch) const {
  return _prefix + Core::ToText(batch);
}

}  // namespace Qorvel::Qdk::Services::Common
