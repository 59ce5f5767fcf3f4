#pragma once

#include <filesystem>
#include <string_view>

#include "engine/storage/temporary_folder.h"

namespace Testing {

/// The assets of the program for the length of a test.
class TemporaryAssets : public Engine::TemporaryFolder {
 public:
  TemporaryAssets();
  ~TemporaryAssets();

  /// `name` is the path in the assets; its folders are made.
  void Write(const std::filesystem::path& name, std::string_view text) const;
};

}  // namespace Testing
