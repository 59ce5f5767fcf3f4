/*
 * Makes folders with unique names and removes them with their contents. The derived classes also
 * set the program's data or assets folder, and unset it before the base class deletes the folder.
 */
#include "testing/temporary_folder.h"

#include <cstdlib>
#include <fstream>
#include <system_error>

#include "engine/storage/folders.h"

namespace Testing {

namespace fs = std::filesystem;

TemporaryFolder::TemporaryFolder() {
  std::string name = fs::temp_directory_path() / "glintara-XXXXXX";
  // `mkdtemp` writes the final name over the X's, so it needs a string it may change.
  if (!::mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
  _path = name;
}

TemporaryFolder::~TemporaryFolder() {
  // With an error code `remove_all` reports failure without throwing, which would end the program
  // in a destructor.
  std::error_code ignored;
  fs::remove_all(_path, ignored);
}

TemporaryDataFolder::TemporaryDataFolder() {
  Engine::SetDataFolder(Path());
}

TemporaryDataFolder::~TemporaryDataFolder() {
  Engine::SetDataFolder({});
}

TemporaryAssets::TemporaryAssets() {
  Engine::SetAssetsFolder(Path());
}

TemporaryAssets::~TemporaryAssets() {
  Engine::SetAssetsFolder({});
}

void TemporaryAssets::Write(const fs::path& name, std::string_view text) const {
  fs::create_directories((Path() / name).parent_path());
  std::ofstream(Path() / name) << text;
}

}  // namespace Testing
