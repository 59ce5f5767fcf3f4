#pragma once

#include <cstddef>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "core/files/file_system.h"
#include "engine/runtime/lifetime.h"
#include "services/job_storage.h"

namespace Qorvel::Qdk::Services::Common {

/// Keeps jobs in text files, a line each. A file is deleted when none of its jobs is needed any
/// more; until then, those that are done are marked in it. For any thread.
class FileJobStorage final : public JobStorage {
 public:
  /// The files are "`name`0.txt", "`name`1.txt" and so on. Only the newest jobs are loaded, at most
  /// `most_jobs`.
  FileJobStorage(std::filesystem::path folder, std::string name, std::size_t most_jobs,
                 std::shared_ptr<Core::Util::IFileSystem> file_system =
                     std::make_shared<Core::Util::FileSystem>());
  ~FileJobStorage() override;

  std::vector<StoredJob> Load() override;
  int Store(std::string job) override;
  void BeginBatch() override;
  void Remove(const std::vector<int>& places) override;

  /// The listener hears of a job for which the disk has no room, on the thread that stores the job.
  Engine::Handle OnInsufficientJobStorage(std::function<void(const std::string& job)> listener);

 private:
  class Files;

  const std::shared_ptr<Files> _files;
};

}  // namespace Qorvel::Qdk::Services::Common
