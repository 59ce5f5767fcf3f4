#pragma once

#include <filesystem>

namespace Engine {

/// An empty folder that goes with everything in it.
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

/// While it lives, the program keeps its data there: it begins as at the very first launch, and
/// leaves nothing behind.
class TemporaryDataFolder : public TemporaryFolder {
 public:
  TemporaryDataFolder();
  ~TemporaryDataFolder();
};

}  // namespace Engine
