#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "services/log/log_service_base.h"

namespace Qorvel::Qdk::Services::Log {

/// Entries that wait to be sent, in a storage. Does nothing without one.
class StoredLog {
 public:
  explicit StoredLog(std::shared_ptr<Common::JobStorage> storage) : _storage(std::move(storage)) {}

  /// What earlier launches have left.
  Engine::Task<std::vector<LogEntry>> Load() const;

  void Store(LogEntry& entry) const;
  void BeginBatch() const;
  void Remove(const std::vector<int>& places) const;

 private:
  std::shared_ptr<Common::JobStorage> _storage;
};

}  // namespace Qorvel::Qdk::Services::Log
