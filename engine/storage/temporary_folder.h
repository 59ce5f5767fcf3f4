#pragma once

#include <filesystem>

#include "engine/storage/open_file.h"

namespace Engine {

/// An empty folder. It is deleted with everything in it when this is destroyed. When the program is
/// killed before, the next `TemporaryDataFolder` on this machine deletes it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::filesystem::path& Path() const { return _path; }

 private:
  std::filesystem::path _path;
  OpenFile _lock;  // tells others that the folder is in use
};

/// While this exists, the program keeps its data here: it starts as on its first launch, and leaves
/// nothing behind.
class TemporaryDataFolder : public TemporaryFolder {
 public:
  TemporaryDataFolder();
  ~TemporaryDataFolder();
};

}  // namespace Engine
