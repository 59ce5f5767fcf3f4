#include "engine/storage/temporary_folder.h"

#include <cerrno>
#include <cstdlib>
#include <string>
#include <system_error>

#include "engine/storage/folders.h"

namespace Engine {

namespace fs = std::filesystem;

TemporaryFolder::TemporaryFolder() {
  std::string name = fs::temp_directory_path() / "glintara-XXXXXX";
  if (!::mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
  _path = name;
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  fs::remove_all(_path, ignored);
}

TemporaryDataFolder::TemporaryDataFolder() {
  SetDataFolder(Path());
}

TemporaryDataFolder::~TemporaryDataFolder() {
  SetDataFolder({});
}

}  // namespace Engine
