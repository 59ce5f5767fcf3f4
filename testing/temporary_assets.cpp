/*
 * Makes a temporary folder the program's assets folder while the object lives, and fills it with
 * files, whose parent folders are made first.
 */
#include "testing/temporary_assets.h"

#include <fstream>

#include "engine/storage/folders.h"

namespace Testing {

TemporaryAssets::TemporaryAssets() {
  Engine::SetAssetsFolder(Path());
}

TemporaryAssets::~TemporaryAssets() {
  Engine::SetAssetsFolder({});
}

void TemporaryAssets::Write(const std::filesystem::path& name, std::string_view text) const {
  std::filesystem::create_directories((Path() / name).parent_path());
  std::ofstream(Path() / name) << text;
}

}  // namespace Testing
