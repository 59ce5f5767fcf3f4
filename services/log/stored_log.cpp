#include "services/log/stored_log.h"

#include "core/json/json.h"
#include "engine/runtime/workers.h"

namespace Qorvel::Qdk::Services::Log {

using Core::JsonUtil::Json::Deserialize;

namespace {

LogEntry ToEntry(const Common::JobStorage::StoredJob& job) {
  const auto comma = job.Text.rfind(',');
  const std::string source = job.Text.substr(0, comma);
  const std::string level = job.Text.substr(comma + 1);
  const auto json = Deserialize(source);
  if (const auto* entry = json.As<Core::JsonUtil::JsonObject>()) return {level, *entry, job.Place};
  const auto error = Core::Format("source = {0}; level = {1}", source, level);
  return {"error", {{"DeserializationError", error}}, job.Place};
}

}  // namespace

Engine::Task<std::vector<LogEntry>> StoredLog::Load() const {
  if (!_storage) return Engine::Task<std::vector<LogEntry>>::Done({});
  return Engine::Workers::Current().Run([storage = _storage] {
    std::vector<LogEntry> entries;
    for (const auto& job : storage->Load()) entries.push_back(ToEntry(job));
    return entries;
  });
}

void StoredLog::Store(LogEntry& entry) const {
  if (!_storage || entry.Place != Common::JobStorage::Nowhere) return;
  entry.Place = _storage->Store(Core::JsonUtil::Json::Serialize(entry.Entry) + ',' + entry.Level);
}

void StoredLog::BeginBatch() const {
  if (_storage) _storage->BeginBatch();
}

void StoredLog::Remove(const std::vector<int>& places) const {
  if (_storage) _storage->Remove(places);
}

}  // namespace Qorvel::Qdk::Services::Log
