#pragma once

#include <filesystem>
#include <string_view>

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

/// The assets of the program for the length of a test.
class TemporaryAssets : public TemporaryFolder {
 public:
  TemporaryAssets();
  ~TemporaryAssets();

  /// `name` is the path in the assets; its folders are made.
  void Write(const std::filesystem::path& name, std::string_view text) const;
};

}  // namespace Testing
