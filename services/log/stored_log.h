#pragma once

#include <memory>
#include <vector>

#include "services/log/log_service_base.h"

/// Keeps entries in storages until they have arrived.
namespace Qorvel::Qdk::Services::Log::StoredLog {

using Storages = std::vector<std::shared_ptr<Common::JobStorage>>;

/// What earlier launches have left. A storage may be null.
Engine::Task<std::vector<LogEntry>> Load(Storages storages);

/// Does nothing without a storage, or when the entry is kept already.
void Store(LogEntry& entry, std::shared_ptr<Common::JobStorage> storage);

/// The entries have been sent: those that have arrived don't come back.
void RemoveArrived(const std::vector<LogEntry>& entries, const Engine::Task<LogBatchResult>& sent);

}  // namespace Qorvel::Qdk::Services::Log::StoredLog
