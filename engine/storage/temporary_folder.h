#pragma once

#include <filesystem>

namespace Engine {

/// An empty folder. It is deleted with everything in it when this is destroyed.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::filesystem::path& Path() const { return _path; }

 private:
  std::filesystem::path _path;
};

/// While this exists, the program keeps its data here: it starts as on its first launch, and leaves
/// nothing behind.
class TemporaryDataFolder : public TemporaryFolder {
 public:
  TemporaryDataFolder();
  ~TemporaryDataFolder();
};

}  // namespace Engine
