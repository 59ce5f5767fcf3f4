/*
 * Keeps log entries in job storages as JSON text with the level behind it, and reads them back on
 * a worker. Each kept entry remembers its storage and place, which is how RemoveArrived finds what
 * to delete after a send.
 */
#include "services/log/stored_log.h"

#include <algorithm>
#include <map>
#include <utility>

#include "core/json/json.h"
#include "engine/runtime/workers.h"

namespace Qorvel::Qdk::Services::Log {

using Common::JobStorage;
using Core::JsonUtil::Json::Deserialize;

namespace {

LogEntry ToEntry(const JobStorage::StoredJob& job) {
  // The JSON has commas of its own, so the last one counts: {"a":1,"b":2},error gives the level
  // error. A level must therefore hold no comma.
  const auto comma = job.Text.rfind(',');
  const std::string source = job.Text.substr(0, comma);
  const std::string level = job.Text.substr(comma + 1);
  const auto json = Deserialize(source);
  // Unreadable text becomes an error entry instead of being dropped.
  if (const auto* entry = json.As<Core::JsonUtil::JsonObject>()) return {level, *entry};
  const auto error = Core::Format("source = {0}; level = {1}", source, level);
  return {"error", {{"DeserializationError", error}}};
}

}  // namespace

Engine::Task<std::vector<LogEntry>> StoredLog::Load(Storages storages) {
  return Engine::Workers::Current().Run([storages = std::move(storages)] {
    std::vector<LogEntry> entries;
    for (const auto& storage : storages) {
      if (!storage) continue;
      for (const auto& job : storage->Load()) {
        entries.push_back(ToEntry(job));
        entries.back().Storage = storage;
        entries.back().Place = job.Place;
      }
    }
    return entries;
  });
}

void StoredLog::Store(LogEntry& entry, std::shared_ptr<JobStorage> storage) {
  // Loaded entries already have a storage and so aren't written twice.
  if (!storage || entry.Storage) return;
  entry.Place = storage->Store(Core::JsonUtil::Json::Serialize(entry.Entry) + ',' + entry.Level);
  entry.Storage = std::move(storage);
}

void StoredLog::RemoveArrived(const std::vector<LogEntry>& entries,
                              const Engine::Task<LogBatchResult>& sent) {
  if (!sent.IsDone() || !sent.Result().IsSuccessful()) return;
  const std::vector<LogResult>& results = sent.Result().SuccessValue();
  std::map<std::shared_ptr<JobStorage>, std::vector<int>> arrived;
  // Results belong to entries by index; entries beyond the shorter list stay stored.
  for (std::size_t i = 0; i < std::min(entries.size(), results.size()); ++i) {
    if (results[i].IsSuccessful()) arrived[entries[i].Storage].push_back(entries[i].Place);
  }
  for (const auto& [storage, places] : arrived) {
    // Entries that were never stored are grouped under null.
    if (storage) storage->Remove(places);
  }
}

}  // namespace Qorvel::Qdk::Services::Log
