#pragma once

#include <filesystem>

namespace Testing {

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

/// Where the program keeps its data for the length of a test.
class TemporaryDataFolder : public TemporaryFolder {
 public:
  TemporaryDataFolder();
  ~TemporaryDataFolder();
};

}  // namespace Testing
