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
      jobs.push_back({std::string(job), batch});
      ++_waiting[batch];
    }
  }
  return jobs;
}

int PreferencesJobStorage::Store(std::string job) {
  std::string lines = _preferences->GetString(KeyOf(_current));
  if (!lines.empty()) lines += '\n';
  lines += job;
  if (std::ranges::count(lines, '\n') >= MostJobsPerBatch) lines.erase(0, lines.find('\n') + 1);
  _preferences->SetString(KeyOf(_current), std::move(lines));
  _preferences->SetInt(_last_batch_key, _current);
  _preferences->SaveNow();
  ++_waiting[_current];
  return _current;
}

void PreferencesJobStorage::BeginBatch() {
  if (_waiting[_current] > 0) ++_current;
}

void PreferencesJobStorage::Remove(int place) {
  if (--_waiting[place] > 0) return;
  _waiting.erase(place);
  _preferences->DeleteKey(KeyOf(place));
  if (_waiting.empty()) _preferences->DeleteKey(_last_batch_key);
  _preferences->Save();
}

std::string PreferencesJobStorage::KeyOf(int batch) const {
  return _prefix + Core::ToText(batch);
}

}  // namespace Qorvel::Qdk::Services::Common
